import type { IncomingMessage } from 'node:http'
import type { Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import { RpcTarget } from 'capnweb'
import type { WatchProgressRecord } from '../../core/catalog'
import type { PlaybackStateSnapshot } from '../../core/player/playback'
import type { Preferences } from '../../core/preferences'
import type { Cloud } from '../account/cloud'
import type { AccountStore } from '../platform/accounts'
import { passSocket, startProcess } from '../platform/process'
import { proxyNamed, withoutProxy } from '../platform/proxy'
import { Listeners } from '../platform/remote'
import type { StreamsHost } from '../streams/StreamsHost'
import type { PlayerApi } from './api'
import { HostedPlayer } from './HostedPlayer'
import type { PlayerProcess, SurfaceRequest } from './PlayerProcess'
import { ReviewService } from './ReviewService'
import { WatchProgressSync } from './WatchProgressSync'

/** Runs all players in a separate process. Starts it when first needed; if it dies, restarts it when next needed. */
export class PlayerService extends RpcTarget implements PlayerApi {
  readonly #isTvDevice: boolean
  readonly #accounts: AccountStore
  readonly #streams: StreamsHost
  readonly #progress: WatchProgressSync
  readonly #reviews: ReviewService
  readonly #onStreamPlays: (url: string) => void
  readonly #players = new Set<HostedPlayer>()
  #running?: ReturnType<typeof startProcess<PlayerProcess>>

  constructor(options: {
    isTvDevice: boolean
    accounts: AccountStore
    streams: StreamsHost
    preferences: Preferences
    cloud: Pick<Cloud, 'call' | 'currentUser'>
    /** Called each time a stream has opened, including when it is reopened. */
    onStreamPlays: (url: string) => void
  }) {
    super()
    this.#isTvDevice = options.isTvDevice
    this.#accounts = options.accounts
    this.#streams = options.streams
    this.#progress = new WatchProgressSync(options.preferences, options.cloud)
    this.#reviews = new ReviewService(options.preferences)
    this.#onStreamPlays = options.onStreamPlays
  }

  async ensureEngineReady() {
    await this.#process().ensureEngineReady()
  }

  async createPlayerController(onState: (state: PlaybackStateSnapshot) => void) {
    const states = new Listeners<PlaybackStateSnapshot>()
    const subscription = states.add(onState)
    let playing: string | undefined
    const player = new HostedPlayer({
      process: () => this.#process(),
      onState: state => {
        const now = state.health === 'ready' ? state.url : undefined
        if (now && now !== playing) this.#onStreamPlays(now)
        playing = now
        states.emit(state)
      },
      onEnd: () => {
        this.#players.delete(player)
        subscription[Symbol.dispose]()
      },
    })
    this.#players.add(player)
    try {
      await player.start()
      return player
    } catch (error) {
      await player.dispose()
      throw error
    }
  }

  async startWatchProgressSync() {
    this.#progress.start()
  }

  enqueueWatchProgress(progress: WatchProgressRecord) {
    return this.#progress.enqueue(progress)
  }

  recordMeaningfulPlay(titleKey: string, positionSeconds: number) {
    return this.#reviews.recordMeaningfulPlay(String(titleKey), Number(positionSeconds))
  }

  /**
   * Handles requests to "/video?player=…": passes the socket on to the player process, which sends the player's
   * pictures straight to the page.
   */
  readonly handleVideoUpgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    const surface = new URL(request.url ?? '/', 'http://localhost').searchParams.get('player')
    const { child } = this.#running ?? {}
    if (!surface || !child?.connected) return void socket.destroy()
    const message: SurfaceRequest = { surface, headers: request.headers, head: head.toString('base64') }
    // Only plain TCP sockets can be passed to another process, and ours always are.
    passSocket(child, message, socket as Socket)
  }

  async stop() {
    await this.#running?.stop()
  }

  #process(): PlayerProcess {
    if (!this.#running) {
      const started = startProcess<PlayerProcess>('player', {
        // UV_THREADPOOL_SIZE: each player keeps one thread of the pool waiting, and rendering shares the others.
        // MALLOC_ARENA_MAX: by default, the C library reserves memory for each thread separately, which makes the
        // process need 50 % more memory.
        env: {
          UV_THREADPOOL_SIZE: '16',
          MALLOC_ARENA_MAX: '4',
          // The media engine reads the proxy only from this variable, and needs "http://" in the address.
          http_proxy: proxyNamed('http_proxy', 'HTTP_PROXY'),
          no_proxy: withoutProxy,
        },
        onExit: () => {
          if (this.#running !== started) return
          this.#running = undefined
          for (const player of this.#players) player.processLost()
        },
      })
      this.#running = started
      void started.service.prepare(this.#isTvDevice, this.#accounts, this.#streams)
      this.#streams.start()
    }
    return this.#running.service
  }
}

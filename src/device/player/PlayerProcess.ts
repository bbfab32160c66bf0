import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { RpcTarget } from 'capnweb'
import { WebSocketServer } from 'ws'
import { systemClock } from '../../core/clock'
import { log } from '../../core/log'
import type { PlaybackStateSnapshot } from '../../core/player/playback'
import { type Accounts, addressOnTheWire, takeAccountsFrom } from '../platform/accounts'
import { keep, Listeners } from '../platform/remote'
import type { FilmRelay } from '../streams/api'
import { MpvPlayer } from './MpvPlayer'
import { PlaybackEngine } from './PlaybackEngine'
import { SupervisedPlayer } from './SupervisedPlayer'
import { SurfaceLine } from './SurfaceLine'

/** A WebSocket request for a player's pictures, as received at the device's port. */
export interface SurfaceRequest {
  /** The player's id. */
  surface: string
  headers: IncomingMessage['headers']
  head: string
}

interface Playing {
  media: MpvPlayer
  line?: SurfaceLine
}

/**
 * Runs all players, in a separate process that `PlayerService` starts, so that a crash in a decoder costs the picture
 * and nothing else.
 */
export class PlayerProcess extends RpcTarget {
  readonly #surfaces = new WebSocketServer({ noServer: true, perMessageDeflate: false, maxPayload: 1000 })
  readonly #playing = new Map<string, Playing>()
  #isTvDevice = false
  #films!: FilmRelay
  #hasStarted = false
  /** An engine started in advance, so that the next player needn't wait for one. */
  #spare?: Promise<MpvPlayer>

  /** Call this first. */
  prepare(isTvDevice: boolean, accounts: Pick<Accounts, 'read'>, films: FilmRelay) {
    this.#isTvDevice = isTvDevice
    this.#films = keep(films)
    takeAccountsFrom(accounts)
  }

  /** Starts the spare engine if there is none. Fails if the engine can't start; the next call tries again. */
  async ensureEngineReady() {
    if (this.#spare) return void (await this.#spare)
    const spare = this.#startEngine()
    this.#spare = spare
    try {
      await spare
      if (!this.#hasStarted) log.info('[PlayerProcess] the media engine is ready')
      this.#hasStarted = true
    } catch (error) {
      if (this.#spare === spare) this.#spare = undefined
      log.error('[PlayerProcess] init failed:', error)
      throw error
    }
  }

  /** Creates a player. The page requests its pictures by the same id. */
  async createPlayer(id: string, onState: (state: PlaybackStateSnapshot) => void): Promise<SupervisedPlayer> {
    const states = new Listeners<PlaybackStateSnapshot>()
    const subscription = states.add(onState)
    const playing: Playing = { media: await this.#takeEngine() }
    this.#playing.set(id, playing)
    const isTvDevice = this.#isTvDevice
    const films = this.#films
    return new SupervisedPlayer({
      engine: new PlaybackEngine({ media: playing.media, isTvDevice, addressOnTheWire, films }),
      isTvDevice,
      onState: state => states.emit(state),
      onEnd: () => {
        this.#playing.delete(id)
        playing.line?.close()
        subscription[Symbol.dispose]()
      },
    })
  }

  connectSurface({ surface, headers, head }: SurfaceRequest, socket: unknown) {
    const request = { method: 'GET', url: '/', headers } as IncomingMessage
    this.#surfaces.handleUpgrade(request, socket as Duplex, Buffer.from(head, 'base64'), line => {
      const playing = this.#playing.get(surface)
      if (playing) playing.line = new SurfaceLine(line, playing.media.renderer)
      else line.close()
    })
  }

  #takeEngine(): Promise<MpvPlayer> {
    const engine = this.#spare ?? this.#startEngine()
    this.#spare = undefined
    // Starts the next spare engine later, because every core is needed for the first picture.
    systemClock.after(2000, () => this.ensureEngineReady().catch(() => {}))
    return engine
  }

  #startEngine() {
    // The initial buffer size: each stream sets its own.
    return MpvPlayer.start((this.#isTvDevice ? 16 : 50) * 1024 * 1024)
  }
}

import { action, makeObservable, observableRef } from 'mobx'
import { newStreamItem, type SeriesEpisode, type WatchProgressRecord } from '../../../core/catalogue'
import { ManualClock } from '../../../core/clock'
import {
  newSnapshot,
  type PlaybackProgressContext,
  type PlaybackSession,
  type PlaybackStateSnapshot,
} from '../../../core/player/playback'
import type { PlayerInput } from '../playback/playerInput'
import type { ScreenPlayer } from '../playback/ScreenPlayback'
import { VideoPlayerState } from './VideoPlayerState'

/** A player without an engine: streams open at once unless told otherwise, and time moves as the test says. */
export class FakePlayer {
  state = newSnapshot()
  readonly output = {
    nextPicture: async () => {},
    enterPictureInPicture: async () => (this.isInPicture = this.allowsPictureInPicture),
    leavePictureInPicture: () => (this.isInPicture = false),
  }
  allowsPictureInPicture = true
  isInPicture = false

  constructor(private readonly log: (event: string) => void) {
    makeObservable(this, { state: observableRef, tell: action })
  }

  tell(change: Partial<PlaybackStateSnapshot>) {
    this.state = { ...this.state, ...change }
  }

  async open({ url, title, type, startPositionMs = 0, ...rest }: PlaybackSession) {
    const { rate, muted, volume } = rest
    const odd = [rate !== 1 && `rate ${rate}`, muted && 'muted', volume !== 1 && `volume ${volume}`]
    this.log(['open', url, startPositionMs || '', ...odd].filter(Boolean).join(' '))
    this.tell(newSnapshot(type, url, title))
    this.tell({ health: 'ready', playing: true, positionMs: startPositionMs, durationMs: 600_000 })
  }

  async switchLiveChannel(title: string, url: string) {
    this.log(`switch ${url}`)
    this.tell({ ...newSnapshot('live', url, title), health: 'ready', playing: true })
  }

  async reload(reason?: string) {
    this.log(`reload ${reason}`)
    this.tell({ recoveries: this.state.recoveries + 1 })
  }

  async play() {
    this.log('play')
    this.tell({ playing: true })
  }

  async pause() {
    this.log('pause')
    this.tell({ playing: false })
  }

  async seek(positionMs: number) {
    this.log(`seek ${positionMs}`)
    this.tell({ positionMs })
  }

  async setRate() {}
  async setMuted() {}
  async setVolume() {}

  async dispose() {
    this.log('dispose')
  }
}

export const channels = [1, 2, 3].map(id =>
  newStreamItem({ id, type: 'live', name: `Canal ${id}`, url: `${id}.ts`, categoryName: 'ES' }),
)

export const onAir: PlayerInput = {
  url: '1.ts',
  title: 'Canal 1',
  isLive: true,
  channel: channels[0]!,
  zapList: { channels, label: 'TODOS' },
}

const context: PlaybackProgressContext = {
  providerId: 7,
  streamId: 'film',
  episodeId: '',
  seasonNumber: 0,
  type: 'movie',
  name: 'Ceniza',
  displayName: 'Ceniza',
}
export const film: PlayerInput = { url: 'film.mkv', title: 'Ceniza', isLive: false, progressContext: context }

const episodes: SeriesEpisode[] = [1, 2].map(number => ({
  id: `e${number}`,
  title: `Marea ${number}`,
  episodeNumber: number,
  containerExtension: 'mp4',
  plot: null,
}))
export const episode: PlayerInput = {
  ...film,
  watchedEpisodeId: 'e1',
  progressContext: { ...context, type: 'series', episodeId: 'e1', seasonNumber: 1 },
  episodeQueue: {
    series: channels[0]!,
    seasons: { 1: episodes },
    seasonKey: '1',
    index: 0,
    urlFor: ({ id }) => `${id}.mp4`,
    titleFor: ({ title }) => `Puerto — ${title}`,
    displayNameFor: ({ title }) => title,
  },
}

/** A player screen on a clock, without anything drawn. */
export class TestScreen {
  readonly clock = new ManualClock()
  /** What was asked of players since the last look. */
  readonly asked: string[] = []
  readonly players: FakePlayer[] = []
  readonly saved: WatchProgressRecord[] = []
  readonly nextInputs: PlayerInput[] = []
  readonly watchedEpisodes = new Set<string>()
  readonly preferences = { pipEnabled: true, backgroundAudioEnabled: true, immersiveMode: false }
  readonly state: VideoPlayerState

  constructor(input: PlayerInput) {
    const save = async (record: WatchProgressRecord) => void this.saved.push(record)
    const services = {
      clock: this.clock,
      createPlayer: async () => this.#newPlayer(),
      othersClosed: async () => {},
      saveWatchProgress: save,
      saveProgress: save,
      currentProgramme: async () => undefined,
      parental: { isLocked: () => false, maySee: async () => true },
      isTvLayout: () => false,
      catalog: {
        preferences: this.preferences,
        updateUserPreferences: async () => {},
        favorites: {
          isEpisodeWatched: (id: string) => this.watchedEpisodes.has(id),
          toggleEpisodeWatched: async (id: string) => void this.watchedEpisodes.add(id),
        },
      },
    }
    this.state = new VideoPlayerState(input, services as never, {
      onEpisode: input => this.nextInputs.push(input),
    })
  }

  static async playing(input: PlayerInput) {
    const screen = new TestScreen(input)
    void screen.state.start()
    await screen.clock.advanceSettled(600)
    screen.takeAsked()
    return screen
  }

  get player() {
    return this.players.at(-1)!
  }

  takeAsked() {
    return this.asked.splice(0)
  }

  /** The film or channel runs on meanwhile, or stands still. */
  async wait(seconds: number, { frozen = false } = {}) {
    for (let second = 0; second < seconds; second++) {
      await this.clock.advanceSettled(1000)
      if (!frozen) this.player.tell({ positionMs: this.player.state.positionMs + 1000 })
    }
  }

  #newPlayer() {
    const player = new FakePlayer(event => this.asked.push(event))
    this.players.push(player)
    return player as unknown as ScreenPlayer
  }
}

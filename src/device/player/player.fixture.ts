/*
 * Puts the real player and its engine on a fake media engine and a manual clock, so that a test
 * decides when time passes and what the media reports. Engine and player share the same clock, and
 * the relay shares the engine's way of completing addresses. The player's snapshots collect in
 * `states`; `wait` closes the loop by moving the clock and feeding positions back through the
 * media's events.
 */
import { ManualClock } from '../../core/clock'
import type { PlaybackSession, PlaybackStateSnapshot } from '../../core/player/playback'
import type { FilmRelay } from '../streams/api'
import { FakeMedia } from './fakeMedia.fixture'
import { PlaybackEngine } from './PlaybackEngine'
import { SupervisedPlayer } from './SupervisedPlayer'

export const film: PlaybackSession = {
  type: 'vod',
  url: 'http://host/movie/@7:user/@7:password/5.mkv',
  title: 'Ceniza',
}
export const channel: PlaybackSession = {
  type: 'live',
  url: 'http://host/live/@7:user/@7:password/1.ts',
  title: 'Faro',
}

/** Relays nothing: returns a film's own address at its provider. */
class TestRelay implements FilmRelay {
  readonly asked: string[] = []

  constructor(private readonly addressOnTheWire: (url: string) => Promise<string>) {}

  async openChannel() {
    return { close: async () => {} }
  }

  async openFilm(url: string) {
    this.asked.push(`open ${url}`)
    return {
      address: () => this.addressOnTheWire(url),
      close: async () => void this.asked.push(`close ${url}`),
    }
  }
}

/** A player on a fake media engine, with a clock that the test controls. */
export class TestPlayer extends SupervisedPlayer {
  readonly media: FakeMedia
  readonly clock: ManualClock
  readonly films: TestRelay
  readonly states: PlaybackStateSnapshot[]

  constructor({ isTvDevice = false } = {}) {
    // These are locals first because `this` can't be used before `super`, which already needs the
    // engine built from them.
    const media = new FakeMedia()
    const clock = new ManualClock()
    const states: PlaybackStateSnapshot[] = []
    // Only the account part changes, so a film still ends in 5.mkv on the wire and `opened` lists
    // it as that.
    const addressOnTheWire = async (url: string) => url.replace('@7:user/@7:password', 'eva/faro2024')
    const films = new TestRelay(addressOnTheWire)
    const engine = new PlaybackEngine({ media, isTvDevice, clock, addressOnTheWire, films })
    super({ engine, isTvDevice, clock, onState: state => states.push(state) })
    this.media = media
    this.films = films
    this.clock = clock
    this.states = states
  }

  get state() {
    return this.states.at(-1)!
  }

  /** The last part of each address that was opened. */
  get opened() {
    return this.media.loads.map(({ address }) => address.split('/').at(-1))
  }

  /** Advances the clock, and the position with it unless `frozen`. */
  async wait(seconds: number, { frozen = false } = {}) {
    // Goes second by second, so that timers due in between meet an up-to-date position. A frozen
    // wait looks like a stall.
    for (let second = 0; second < seconds; second++) {
      await this.clock.advanceSettled(1000)
      if (!frozen) this.media.events?.position(this.state.positionMs + 1000)
    }
  }
}

import { expect, onTestFinished } from 'vitest'
import type { Provider } from '../../../test/world'
import { engineTuning } from './engineTuning'
import type { MediaPlayerEvents } from './MediaPlayer'
import { MpvPlayer } from './MpvPlayer'
import { PlaybackEngine } from './PlaybackEngine'
import { SupervisedPlayer } from './SupervisedPlayer'

/** Long enough for a busy machine. */
export const patience = { timeout: 20_000, interval: 50 }
export const live = { stream: 'channel', title: 'Canal', isLive: true, paused: false }
export const film = { stream: 'film', title: 'Película', isLive: false, paused: false }

export function streamOf({ account: { server, user, password } }: Provider, file: string) {
  return `${server}/${file.replace('/', `/${user}/${password}/`)}`
}

/** Starts the real media engine and records its events. */
export async function startMpv() {
  const media = await MpvPlayer.start(50 << 20)
  onTestFinished(() => media.dispose())
  const seen = {
    positions: [] as number[],
    durationMs: 0,
    playing: false,
    buffering: false,
    completed: 0,
    frames: 0,
  }
  media.events = {
    position: positionMs => seen.positions.push(positionMs),
    duration: durationMs => Object.assign(seen, { durationMs }),
    playing: playing => Object.assign(seen, { playing }),
    buffering: buffering => Object.assign(seen, { buffering }),
    completed: () => seen.completed++,
    reconnecting: () => {},
  } satisfies MediaPlayerEvents
  media.renderer.sink = {
    room: 2,
    frameSize: video => video,
    show: jpeg => {
      expect(jpeg.subarray(0, 2)).toEqual(Buffer.from([0xff, 0xd8]))
      seen.frames++
    },
    showSubtitle: () => {},
  }
  return { media, seen }
}

/** Starts the real media engine with the player's settings for channels. */
export async function startMpvForChannels() {
  const started = await startMpv()
  for (const [property, value] of engineTuning('live', false)) await started.media.set(property, value)
  return started
}

/** A complete player for channels, on the real media engine. */
export async function startChannelPlayer() {
  const { media, seen } = await startMpv()
  const engine = new PlaybackEngine({
    media,
    isTvDevice: false,
    addressOnTheWire: async url => url,
    films: {
      openChannel: async () => ({ close: async () => {} }),
      openFilm: () => Promise.reject(new Error('Channels alone')),
    },
  })
  const player = new SupervisedPlayer({ engine, isTvDevice: false, onState: () => {} })
  onTestFinished(() => player.dispose())
  return { player, engine, seen }
}

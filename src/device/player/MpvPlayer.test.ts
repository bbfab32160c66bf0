import sharp from 'sharp'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { type Provider, startWorld, type World } from '../../../test/world'
import { made } from '../../../test/world/made'
import { madeStreams } from '../../../test/world/madeStreams'
import { streamRequestHeaders } from '../../core/player/playback'
import { engineTuning } from './engineTuning'
import { LoadReplaced, type MediaPlayerEvents } from './MediaPlayer'
import { MpvPlayer } from './MpvPlayer'

vi.setConfig({ testTimeout: 60_000 })

let world: World
beforeAll(async () => {
  await madeStreams('live/1001.ts', 'movie/2001.mp4')
  world = await startWorld()
  await (await fetch(stream('movie/2903.mp4', world.rude))).arrayBuffer()
}, 240_000)
afterAll(() => world.close())

const patience = { timeout: 20_000, interval: 50 }
const live = { isLive: true, paused: false }
const film = { isLive: false, paused: false }

function stream(file: string, provider: Provider = world) {
  const { server, user, password } = provider.account
  return `${server}/${file.replace('/', `/${user}/${password}/`)}`
}

async function startMpv() {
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

test('a channel is asked for with the usual headers, and its pictures, time and tracks arrive', async () => {
  const { media, seen } = await startMpv()
  await media.set('demuxer-lavf-probe-info', 'nostreams')
  const startedAt = performance.now()
  await media.load(stream('live/1001.ts'), live)
  const { headers } = world.requests.findLast(({ address }) => address.endsWith('1001.ts'))!
  const ours = Object.entries(streamRequestHeaders)
  expect(headers.filter(([name]) => name in streamRequestHeaders)).toEqual(ours)
  expect((await media.tracks()).map(({ kind, language }) => `${kind} ${language}`)).toEqual([
    'audio spa',
    'audio eng',
  ])

  await vi.waitFor(() => expect(seen.frames).toBeGreaterThan(50), patience)
  expect(seen.playing).toBe(true)
  expect(seen.positions[0]).toBeLessThan(1000)
  expect(seen.positions).toEqual(seen.positions.toSorted((a, b) => a - b))
  // About four a second, not one with every picture.
  expect(seen.positions.length).toBeLessThan((performance.now() - startedAt) / 250 + 5)
})

test('what cannot be opened fails with its reason', async () => {
  const { media } = await startMpv()
  await expect(media.load(stream('live/99.ts'), live)).rejects.toThrow('404')
  await expect(media.load('edl://%5%/etc/hosts', film)).rejects.toThrow('edl addresses are not played')
  await expect(media.load(`${world.origin}/art/posters/none`, film)).rejects.toThrow()
  await media.load(stream('live/1001.ts'), live)
})

test('a player that was closed bears whatever it is still asked', async () => {
  const { media } = await startMpv()
  await media.load(stream('live/1001.ts'), live)
  const closed = media.dispose()
  media.pause()
  await closed
  media.seek(1000)
  media.renderer.refresh()
  expect(await media.tracks()).toEqual([])
  await expect(media.load(stream('live/1001.ts'), live)).rejects.toThrow('closed')
})

test('a newer stream does not wait for a server that says nothing', async () => {
  const { media, seen } = await startMpv()
  onTestFinished(world.spoil('1002.ts', { delayMs: 60_000 }))
  const hanging = media.load(stream('live/1002.ts'), live)
  await Promise.all([
    expect(hanging).rejects.toBeInstanceOf(LoadReplaced),
    media.load(stream('live/1001.ts'), live),
  ])
  await vi.waitFor(() => expect(seen.frames).toBeGreaterThan(10), patience)
})

test('a film begins where it is told, ends as finished and can be taken up again', async () => {
  const { media, seen } = await startMpv()
  await media.load(stream('movie/2001.mp4'), { ...film, paused: true, startMs: 300_000 })
  await vi.waitFor(() => expect(seen.positions.at(-1)).toBeCloseTo(300_000, -3), patience)
  expect(seen.playing).toBe(false)

  media.seek(seen.durationMs - 1000)
  media.play()
  await vi.waitFor(() => expect(seen).toMatchObject({ completed: 1, playing: false }), patience)
  media.seek(60_000)
  media.play()
  await vi.waitFor(() => expect(seen.positions.at(-1)).toBeCloseTo(61_000, -3), patience)
  expect(seen).toMatchObject({ completed: 1, playing: true })
})

test.each([
  ['a channel whose connection breaks', 'live/1001.ts', { cutAfter: 200_000, times: 1 }],
  ['a channel that comes in segments', 'live/1001.m3u8', {}],
])('%s plays on by itself', async (_what, file, fault) => {
  const { media, seen } = await startMpv()
  onTestFinished(world.spoil(file.split('/')[1]!, fault))
  for (const [property, value] of engineTuning('live', false)) await media.set(property, value)
  await media.load(stream(file), live)
  // More than the broken connection brought.
  await vi.waitFor(() => expect(seen.frames).toBeGreaterThan(75), patience)
  expect(seen).toMatchObject({ playing: true, completed: 0 })
})

test.each(['1001.m3u8', '1001'])(
  'a list whose parts come without a length plays, and its server is not asked all the time: %s',
  async file => {
    const { media, seen } = await startMpv()
    for (const [property, value] of engineTuning('live', false)) await media.set(property, value)
    const asked = world.requests.length
    await media.load(stream(`live/${file}`, world.rude), live)
    expect(await media.isSegmentList()).toBe(true)
    await vi.waitFor(() => expect(seen.frames).toBeGreaterThan(150), patience)
    expect(world.requests.length - asked).toBeLessThan(30)
  },
)

test('a film of a phone stands upright, and the next one is not turned', async () => {
  const { media, seen } = await startMpv()
  const shapes: string[] = []
  media.renderer.sink!.frameSize = video => {
    shapes.push(`${video.width}x${video.height}`)
    return video
  }
  for (const address of [stream('movie/2903.mp4', world.rude), stream('movie/2001.mp4')]) {
    seen.frames = 0
    await media.load(address, film)
    await vi.waitFor(() => expect(seen.frames).toBeGreaterThan(10), patience)
  }
  expect([...new Set(shapes)]).toEqual(['720x1280', '1280x720'])
})

test('subtitles in teletext are drawn from their page', async () => {
  const { media } = await startMpv()
  let picture: Buffer = Buffer.alloc(0)
  media.renderer.sink!.show = jpeg => {
    picture = jpeg
  }
  for (const [property, value] of engineTuning('live', false)) await media.set(property, value)
  await media.load(stream('live/1902.ts', world.rude), live)
  await media.selectTrack('subtitle', '1')
  const edgeOfBox = { left: 318, top: 580, width: 20, height: 18 }
  const isBlack = async () => Math.max(...(await sharp(picture).extract(edgeOfBox).raw().toBuffer())) < 60
  await vi.waitFor(async () => expect(await isBlack()).toBe(true), patience)
})

test('a channel that sends two half pictures at once is shown as smoothly as on a TV', async () => {
  const clip = await made('interlaced.ts', {}, [
    ...['-f', 'lavfi', '-i', 'testsrc2=size=320x240:rate=50', '-t', '20', '-vf', 'tinterlace=interleave_top'],
    ...['-c:v', 'libx264', '-flags', '+ilme+ildct', '-x264opts', 'tff=1', 'interlaced.ts'],
  ])
  const { media, seen } = await startMpv()
  await media.load(clip, film)
  const picturesPerSecond = async () => {
    const { frames, positions } = { frames: seen.frames, positions: seen.positions.length }
    await vi.waitFor(() => expect(seen.positions.length).toBeGreaterThan(positions + 4), patience)
    return (1000 * (seen.frames - frames)) / (seen.positions.at(-1)! - seen.positions[positions]!)
  }
  await vi.waitFor(async () => expect(await picturesPerSecond()).toBeGreaterThan(40), patience)
})

test('memory stays level, however often the channel and the player change', async () => {
  const zap = async (players: number) => {
    for (let player = 0; player < players; player++) {
      const { media, seen } = await startMpv()
      for (const width of [1280, 640, 960]) {
        media.renderer.sink!.frameSize = () => ({ width, height: 720 })
        seen.frames = 0
        await media.load(stream('live/1001.ts'), live)
        await vi.waitFor(() => expect(seen.frames).toBeGreaterThan(2), patience)
      }
      await media.dispose()
    }
    return process.memoryUsage().rss / 1e6
  }
  const before = await zap(5)
  // The frames of these players alone would be more.
  expect((await zap(8)) - before).toBeLessThan(120)
})

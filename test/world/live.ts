import { readFile } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import type { Channel } from './catalog'
import { heightOf, sceneClip } from './clips'
import { EndlessClip } from './endless'
import type { Reply } from './server'
import { withTeletext } from './teletext'

/** Channels are sent this far ahead of the clock, so that a player can start immediately. */
const leadSeconds = 2
/** The channels have been on air for a minute when the world starts, so that there are earlier segments to list. */
const startedAt = Date.now() - 60_000
const secondsOnAir = () => (Date.now() - startedAt) / 1000

/** Streams the channel from now on, for as long as a client is connected. */
export async function liveStream(channel: Channel): Promise<Reply> {
  const clip = await endlessClip(channel)
  const next = channel.changesTo && (await endlessClip(channel, channel.changesTo))
  const at = changeAt.get(channel.id) ?? Number.NEGATIVE_INFINITY
  if (next && secondsOnAir() - at > changeSeconds[1])
    changeAt.set(channel.id, secondsOnAir() + changeSeconds[0])
  const clipNow = () => (next && secondsOnAir() > changeAt.get(channel.id)! ? next : clip)
  return { headers: { 'Content-Type': 'video/mp2t' }, body: partsFromNow(clipNow) }
}

/** Seconds until a channel switches to `changesTo`, and from then until a new viewer gets the original again. */
const changeSeconds = [8, 120] as const
const changeAt = new Map<number, number>()

async function* partsFromNow(clipNow: () => EndlessClip) {
  const { partSeconds } = clipNow()
  for (let n = Math.floor(secondsOnAir() / partSeconds); ; n++) {
    const early = n * partSeconds - leadSeconds - secondsOnAir()
    if (early > 0) await wait(early * 1000, undefined, { ref: false })
    yield clipNow().part(n)
  }
}

const partsPerSegment = 2
const segmentsInList = 5

/** An HLS playlist of the channel's latest segments, whose URLs are `address` followed by "NUMBER.ENDING". */
export async function liveSegments(channel: Channel, address: string, ending: string): Promise<Reply> {
  const { partSeconds } = await endlessClip(channel)
  const seconds = partSeconds * partsPerSegment
  const newest = Math.floor((secondsOnAir() + leadSeconds) / seconds) - 1
  const numbers = Array.from({ length: segmentsInList }, (_, i) => newest - segmentsInList + 1 + i)
  const lines = [
    '#EXTM3U',
    '#EXT-X-VERSION:3',
    `#EXT-X-TARGETDURATION:${Math.ceil(seconds)}`,
    `#EXT-X-MEDIA-SEQUENCE:${numbers[0]}`,
    ...numbers.map(number => `#EXTINF:${seconds.toFixed(3)},\n${address}${number}.${ending}`),
  ]
  return { headers: { 'Content-Type': 'application/vnd.apple.mpegurl' }, body: `${lines.join('\n')}\n` }
}

export async function liveSegment(channel: Channel, number: number): Promise<Reply> {
  const clip = await endlessClip(channel)
  const first = number * partsPerSegment
  const parts = Array.from({ length: partsPerSegment }, (_, i) => clip.part(first + i))
  return { headers: { 'Content-Type': 'video/mp2t' }, body: Buffer.concat(parts) }
}

const clips = new Map<string, Promise<EndlessClip>>()

function endlessClip(
  { id, name, picture, logo, hasTeletext, variant: usual }: Channel,
  variant = usual,
): Promise<EndlessClip> {
  const key = `${name} ${variant}`
  let clip = clips.get(key)
  if (!clip) {
    clip = sceneClip({ name, picture, logo, tone: 200 + (id % 24) * 20, height: heightOf(name), variant })
      .then(path => readFile(path))
      .then(bytes => new EndlessClip(hasTeletext ? withTeletext(bytes, 'Se oye el mar') : bytes))
    clips.set(key, clip)
  }
  return clip
}

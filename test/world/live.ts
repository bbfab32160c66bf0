import { readFile } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import type { Channel } from './catalogue'
import { sceneClip } from './clips'
import { EndlessClip } from './endless'
import type { Reply } from './server'

/** How far a channel runs ahead of the clock, so that a player can begin at once. */
const leadSeconds = 2
const startedAt = Date.now()
const clips = new Map<number, Promise<EndlessClip>>()

/** The channel from now on, for as long as someone watches. */
export async function liveStream(channel: Channel): Promise<Reply> {
  const clip = await endlessClip(channel)
  return { headers: { 'Content-Type': 'video/mp2t' }, body: partsFromNow(clip) }
}

async function* partsFromNow(clip: EndlessClip) {
  const secondsNow = () => (Date.now() - startedAt) / 1000
  for (let n = Math.floor(secondsNow() / clip.partSeconds); ; n++) {
    const early = n * clip.partSeconds - leadSeconds - secondsNow()
    if (early > 0) await wait(early * 1000, undefined, { ref: false })
    yield clip.part(n)
  }
}

function endlessClip(channel: Channel): Promise<EndlessClip> {
  let clip = clips.get(channel.id)
  if (!clip) {
    const { name, picture, logo, id } = channel
    clip = sceneClip({ name, picture, logo, tone: 200 + (id % 24) * 20 })
      .then(path => readFile(path))
      .then(bytes => new EndlessClip(bytes))
    clips.set(id, clip)
  }
  return clip
}

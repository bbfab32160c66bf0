/*
 * Checks with ffprobe that the timestamps of a repeated clip advance evenly, even where one round
 * joins the next.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { clipSeconds, sceneClip } from './clips'
import { EndlessClip } from './endless'

test('a repeated clip is one seamless stream', async () => {
  const scene = { name: 'Sin costuras', picture: 'backdrops/lago.jpg', tone: 300, height: 720 }
  const clip = new EndlessClip(readFileSync(await sceneClip(scene)))
  // With the ten keyframes of `sceneClip`, a part lasts 0.96 seconds and this is 10, so parts 5 to
  // 24 are joined below.
  const partsInClip = Math.round(clipSeconds / clip.partSeconds)
  // Starts halfway through the clip's first round and ends halfway through its third, so that both joins are included.
  const stream = Buffer.concat(Array.from({ length: 2 * partsInClip }, (_, i) => clip.part(5 + i)))
  const probe = ['-v', 'warning', '-i', '-', '-show_entries', 'packet=stream_index,pts', '-of', 'csv=p=0']
  const output = execFileSync('ffprobe', probe, { input: stream, maxBuffer: 1e8 }).toString()
  const packets = [...output.matchAll(/^(\d),(\d+)/gm)].map(([, track, time]) => [
    Number(track),
    Number(time),
  ])
  // Ticks of 1/90000 second: a picture lasts 90000 / 25 = 3600, an audio frame 1024 / 48000 ×
  // 90000 = 1920.
  for (const [track, ticks] of [
    [0, 3600],
    [1, 1920],
    [2, 1920],
  ]) {
    const times = packets.filter(([index]) => index === track).map(([, time]) => time!)
    const steps = times.slice(1).map((time, i) => time - times[i]!)
    // A gap or overlap at a join would add a second step to the set.
    expect([track, ...new Set(steps)]).toEqual([track, ticks])
  }
}, 240_000)

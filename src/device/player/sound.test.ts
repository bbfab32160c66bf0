/*
 * Plays generated films in mpv through a private sound server and measures what comes out of its
 * speakers. The server starts before mpv, because starting it sets the PULSE_SERVER address for
 * processes that follow. Levels are polled, since sound arrives some time after loading.
 */
import { expect, test, vi } from 'vitest'
import { hasSoundServer } from '../../../scripts/setup.mjs'
import { made } from '../../../test/world/made'
import { engineTuning } from './engineTuning'
import { film, patience, startMpv } from './mpv.fixture'
import { startSoundServer } from './soundServer.fixture'

vi.setConfig({ testTimeout: 120_000 })

/** A film with an equally loud hum in each of these speakers. */
const humming = (loudspeakers: string) =>
  made('hum.mkv', {}, [
    ...[
      '-f',
      'lavfi',
      '-i',
      'color=size=64x64:rate=25',
      '-f',
      'lavfi',
      '-i',
      'sine=frequency=440',
      '-t',
      '120',
    ],
    ...['-af', `pan=${loudspeakers}`, '-c:v', 'libx264', '-c:a', 'flac', 'hum.mkv'],
  ])

test.runIf(hasSoundServer)(
  'restores the sound with its server, and shows other programs the title instead of the address',
  async () => {
    const sound = await startSoundServer()
    const { media } = await startMpv()
    await media.load(await humming('stereo|FL=c0|FR=c0'), film)
    // Silence measures -120 decibels, so a level above -30 proves that the hum is playing.
    await vi.waitFor(async () => expect(await sound.level()).toBeGreaterThan(-30), patience)
    expect(await sound.playing()).toEqual(['Película'])
    // The film isn't loaded again after this, so the engine itself has to reconnect.
    await sound.stop()
    await sound.start()
    await vi.waitFor(async () => expect(await sound.level()).toBeGreaterThan(-30), patience)
  },
)

test.runIf(hasSoundServer)(
  'speech in a film for six speakers is nearly as loud on a phone’s two as in other films',
  async () => {
    const sound = await startSoundServer()
    const { media } = await startMpv()
    for (const [property, value] of engineTuning('vod', false)) await media.set(property, value)
    const levelOf = async (loudspeakers: string) => {
      await media.load(await humming(loudspeakers), film)
      await vi.waitFor(async () => expect(await sound.level()).toBeGreaterThan(-50), patience)
      return sound.level()
    }
    const usual = await levelOf('stereo|FL=c0|FR=c0')
    // With zero digits, the levels may differ by less than half a decibel.
    expect(await levelOf('mono|FC=c0')).toBeCloseTo(usual, 0)
    // Only the centre speaker hums here; mixing six channels into two must cost it less than four
    // decibels.
    expect(await levelOf('5.1|FC=c0')).toBeGreaterThan(usual - 4)
  },
)

import { expect, test } from 'vitest'
import { episode, onAir } from '../playback/screen.fixture'
import { handlePlayerKey } from './playerKeys'
import { TestScreen } from './screen.fixture'

test('Back closes what lies over the picture, and leaves the player only when nothing does', async () => {
  const event = new Event('keydown') as KeyboardEvent
  const back = ({ state }: TestScreen) => handlePlayerKey(state, { key: 'back', phase: 'down', event })

  const zapping = await TestScreen.playing(onAir)
  zapping.state.zapping.openChannelList()
  expect([back(zapping), zapping.state.zapping.isListOpen, back(zapping)]).toEqual([true, false, false])

  const series = await TestScreen.playing(episode)
  series.player.tell({ positionMs: 598_000, durationMs: 600_000 })
  expect(series.state.nextEpisode.countdown).toBe(5)
  expect([back(series), series.state.nextEpisode.countdown, back(series)]).toEqual([true, undefined, false])
})

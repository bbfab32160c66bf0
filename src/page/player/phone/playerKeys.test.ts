import { expect, test } from 'vitest'
import { onAir } from '../playback/screen.fixture'
import { handlePlayerKey } from './playerKeys'
import { TestScreen } from './screen.fixture'

test('Back closes the channel list first, and then the player', async () => {
  const event = new Event('keydown') as KeyboardEvent
  const { state } = await TestScreen.playing(onAir)
  const back = () => handlePlayerKey(state, { key: 'back', phase: 'down', event })
  state.zapping.openChannelList()
  expect([back(), state.zapping.isListOpen, back()]).toEqual([true, false, false])
})

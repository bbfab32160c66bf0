import { expect, test } from 'vitest'
import { newStreamItem, type StreamItem } from '../../../core/catalogue'
import { ManualClock } from '../../../core/clock'
import { newSnapshot } from '../../../core/player/playback'
import { ChannelZapping } from './ChannelZapping'
import type { ScreenPlayback } from './ScreenPlayback'

test('zapping passes over channels that wait for the PIN, and the list asks for it', async () => {
  const channels = ['Alba', 'Medianoche', 'Brava'].map(name =>
    newStreamItem({ name, url: `http://tv.example/${name}`, categoryName: 'Varios' }),
  )
  const playback = {
    isLive: true,
    isReady: true,
    channel: channels[0],
    snapshot: newSnapshot(),
    async switchLiveChannel(channel: StreamItem) {
      playback.channel = channel
    },
  }
  let isUnlocked = false
  const zapping = new ChannelZapping({
    playback: playback as unknown as ScreenPlayback,
    clock: new ManualClock(),
    zapList: { channels, label: 'TODOS' },
    parental: {
      isLocked: ({ name }) => !isUnlocked && name === 'Medianoche',
      maySee: async ({ name }) => isUnlocked || name !== 'Medianoche',
    },
    currentProgramme: async () => undefined,
    onSwitch() {},
    onSwitched() {},
    onListClosed() {},
  })
  zapping.zapBy(true)
  expect(playback.channel?.name).toBe('Brava')
  zapping.openChannelList()
  await zapping.selectChannelFromList(channels[1]!)
  expect([playback.channel?.name, zapping.isListOpen]).toEqual(['Brava', true])
  isUnlocked = true
  await zapping.selectChannelFromList(channels[1]!)
  expect([playback.channel?.name, zapping.isListOpen]).toEqual(['Medianoche', false])
})

import { expect, test, vi } from 'vitest'
import { newStreamItem, type StreamItem } from '../../../core/catalog'
import { ManualClock } from '../../../core/clock'
import { newSnapshot } from '../../../core/player/playback'
import { ChannelZapping } from './ChannelZapping'
import type { ScreenPlayback } from './ScreenPlayback'

test('zapping reaches the channels that the screen below has not loaded yet', async () => {
  const all = Array.from({ length: 150 }, (_, i) =>
    newStreamItem({ name: `${i + 1}`, url: `http://tv.example/${i + 1}`, categoryName: 'Varios' }),
  )
  let loaded = 120
  const playback = {
    isLive: true,
    channel: all[0],
    snapshot: newSnapshot(),
    async switchLiveChannel(channel: StreamItem) {
      playback.channel = channel
    },
  }
  const loadRest = async () => {
    await Promise.resolve()
    loaded = 150
  }
  const zapping = new ChannelZapping({
    playback: playback as unknown as ScreenPlayback,
    clock: new ManualClock(),
    zapList: {
      label: 'TODOS',
      get channels() {
        return all.slice(0, loaded)
      },
      loadMore: loadRest,
      get loadAll() {
        return loaded < 150 ? loadRest : undefined
      },
    },
    parental: { isLocked: () => false, maySee: async () => true },
    onSwitch() {},
    onSwitched() {},
  })
  zapping.zapBy(false)
  zapping.zapBy(true)
  await new Promise(resolve => setTimeout(resolve))
  expect(playback.channel?.name, 'chosen while the rest was on its way').toBe('2')

  loaded = 120
  playback.channel = all[0]
  zapping.zapBy(false)
  await vi.waitFor(() => expect(playback.channel?.name).toBe('150'))
  loaded = 120
  playback.channel = all[110]
  for (let i = 0; i < 15; i++) {
    zapping.zapBy(true)
    await Promise.resolve()
  }
  expect(playback.channel?.name).toBe('126')

  // A refresh has moved the playing channel down the list, or removed it.
  loaded = 120
  playback.channel = all[130]
  zapping.zapBy(true)
  await vi.waitFor(() => expect(playback.channel?.name).toBe('132'))
  playback.channel = newStreamItem({ name: 'Gone', url: 'http://tv.example/gone', categoryName: 'Varios' })
  zapping.zapBy(true)
  expect(playback.channel?.name).toBe('1')
})

test('zapping skips channels locked by the PIN, and the list asks for it', async () => {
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

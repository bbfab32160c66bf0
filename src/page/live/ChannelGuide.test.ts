import { action, observable } from 'mobx'
import { expect, onTestFinished, test } from 'vitest'
import { newStreamItem, type StreamItem } from '../../core/catalog'
import { ManualClock } from '../../core/clock'
import type { EpgProgramme } from '../../device/api'
import { ChannelGuide, slotOf } from './ChannelGuide'

const minute = 60_000
const channel = (name: string) => newStreamItem({ name, url: name, categoryName: 'Varios' })

function follow() {
  const clock = new ManualClock('2026-03-14T20:30:40Z')
  const asked: [string, (programmes: EpgProgramme[]) => void][] = []
  const chosen = observable.box<StreamItem | undefined>(undefined, { deep: false })
  const service = {
    channelEpg: ({ name }: StreamItem) =>
      new Promise<{ now: null; programmes: EpgProgramme[] }>(resolve => {
        asked.push([name, programmes => resolve({ now: null, programmes })])
      }),
  }
  const guide = new ChannelGuide(service, () => chosen.get(), clock)
  onTestFinished(guide.follow())
  return {
    guide,
    asked: () => asked.map(([name]) => name),
    choose: action((name?: string) => chosen.set(name ? channel(name) : undefined)),
    async answer(index: number, ...titles: string[]) {
      const now = clock.now()
      asked[index]![1](titles.map(title => ({ title, start: now - minute, stop: now + 5 * minute })))
      await clock.advanceSettled(0)
    },
    wait: (ms: number) => clock.advanceSettled(ms),
    shown: () => (guide.isLoading ? 'loading' : guide.programmes.map(({ title }) => title)),
  }
}

test('ignores the response for a previous channel', async () => {
  const { choose, answer, shown } = follow()
  choose('alba')
  choose('brava')
  await answer(0, 'Amanecer')
  expect(shown()).toBe('loading')
  await answer(1, 'Partido')
  expect(shown()).toEqual(['Partido'])
})

test('shows no guide without a channel, not even the last one’s', async () => {
  const { guide, choose, answer, shown } = follow()
  choose('alba')
  await answer(0, 'Amanecer')
  choose()
  expect([shown(), guide.onAir]).toEqual([[], undefined])
})

test('reloads the guide every full minute, one request at a time', async () => {
  const { guide, choose, answer, asked, wait, shown } = follow()
  choose('alba')
  await wait(20_000)
  expect(new Date(guide.now).toISOString()).toBe('2026-03-14T20:31:00.000Z')
  expect(asked()).toEqual(['alba'])
  await answer(0, 'Amanecer')
  await wait(minute)
  expect([asked(), shown()]).toEqual([['alba', 'alba'], ['Amanecer']])

  // If the guide's server is down, known programmes stay until they end.
  await answer(1)
  expect(shown()).toEqual(['Amanecer'])
  await wait(5 * minute)
  await answer(2)
  expect(shown()).toEqual([])
})

test.each([
  ['10:05', '10:00'],
  ['10:25', '10:00'],
  ['10:30', '10:30'],
  ['00:59', '00:30'],
])('a programme at %s belongs to the slot of %s', (time, slot) => {
  const start = new Date(`2026-03-14T${time}`).getTime()
  expect(slotOf({ title: '', start, stop: start })).toBe(slot)
})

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

test('the answer for a channel left behind is dropped', async () => {
  const { choose, answer, shown } = follow()
  choose('alba')
  choose('brava')
  await answer(0, 'Amanecer')
  expect(shown()).toBe('loading')
  await answer(1, 'Partido')
  expect(shown()).toEqual(['Partido'])
})

test('without a channel there is no guide, also not that of the last one', async () => {
  const { guide, choose, answer, shown } = follow()
  choose('alba')
  await answer(0, 'Amanecer')
  choose()
  expect([shown(), guide.onAir]).toEqual([[], undefined])
})

test('each full minute the guide is read again, one reading at a time', async () => {
  const { guide, choose, answer, asked, wait, shown } = follow()
  choose('alba')
  await wait(20_000)
  expect(new Date(guide.now).toISOString()).toBe('2026-03-14T20:31:00.000Z')
  expect(asked()).toEqual(['alba'])
  await answer(0, 'Amanecer')
  await wait(minute)
  expect([asked(), shown()]).toEqual([['alba', 'alba'], ['Amanecer']])

  // The guide's server is away: what is known stays as long as it is true.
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
])('a programme at %s stands in the slot of %s', (time, slot) => {
  const start = new Date(`2026-03-14T${time}`).getTime()
  expect(slotOf({ title: '', start, stop: start })).toBe(slot)
})

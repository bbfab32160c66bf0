import { expect, test } from 'vitest'
import { ManualClock } from '../../core/clock'
import { platformsForRegion } from '../../core/discovery/streamingPlatforms'
import type { TmdbItem } from '../../core/discovery/tmdbItem'
import { PlatformNews } from './PlatformNews'

const [netflix, max] = platformsForRegion('tv', 'ES')

function open({ orTrending = false } = {}) {
  const asked: { id: number; answer: (titles: string[]) => Promise<void> }[] = []
  const titles = (names: string[]) => names.map(title => ({ id: '1', title }) as TmdbItem)
  const clock = new ManualClock()
  const discovery = {
    loadPlatformNewsDaily: (id: number) =>
      new Promise<TmdbItem[]>(resolve => {
        const answer = async (names: string[]) => {
          resolve(titles(names))
          await clock.advanceSettled(0)
        }
        asked.push({ id, answer })
      }),
  }
  const lists = { hasKey: true, fetchTmdbList: async () => ({ items: titles(['De la semana']) }) }
  const news = new PlatformNews({ discovery, lists }, { most: 12, orTrending }, clock)
  return { news, asked, clock, shown: () => news.items.map(({ title }) => title) }
}

test('soon removes the posters of the previous platform, and drops its late answer', async () => {
  const { news, asked, clock, shown } = open()
  void news.show(netflix, 'ES')
  await asked[0]!.answer(['De Netflix'])
  expect(shown()).toEqual(['De Netflix'])
  void news.show(max, 'ES')
  clock.advance(200)
  expect(shown()).toEqual([])
  void news.show(netflix, 'ES')
  void news.show(max, 'ES')
  await asked[3]!.answer(['De MAX'])
  await asked[2]!.answer(['De Netflix'])
  expect(shown()).toEqual(['De MAX'])
  void news.show(netflix, 'ES')
  await asked[4]!.answer([])
  expect(shown()).toEqual([])
})

test('asks again after an empty answer when the home is shown again', async () => {
  const { news, asked, shown } = open()
  void news.show(netflix, 'ES')
  await asked[0]!.answer([])
  expect(news.isLoading).toBe(false)
  void news.refresh()
  await asked[1]!.answer(['De Netflix'])
  void news.refresh()
  expect(asked).toHaveLength(2)
  expect(shown()).toEqual(['De Netflix'])
})

test('on phones the films of the week replace news that take too long', async () => {
  const { news, clock, shown } = open({ orTrending: true })
  void news.show(netflix, 'ES')
  await clock.advanceSettled(13_000)
  expect(shown()).toEqual([])
  await clock.advanceSettled(1000)
  expect(shown()).toEqual(['De la semana'])
})

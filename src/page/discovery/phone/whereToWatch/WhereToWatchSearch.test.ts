import { expect, test } from 'vitest'
import { ManualClock } from '../../../../core/clock'
import type { TmdbItem } from '../../../../core/discovery/tmdbItem'
import { WhereToWatchSearch } from './WhereToWatchSearch'

function open() {
  const clock = new ManualClock()
  const asked: { text: string; answer: (...titles: string[]) => Promise<void>; fail: () => Promise<void> }[] =
    []
  const searchTmdbTitles = (text: string) =>
    new Promise<TmdbItem[]>((resolve, reject) => {
      const answer = (...titles: string[]) => {
        resolve(titles.map(title => ({ title, media_type: 'movie' }) as TmdbItem))
        return clock.advanceSettled(0)
      }
      const fail = () => {
        reject(new Error('No network'))
        return clock.advanceSettled(0)
      }
      asked.push({ text, answer, fail })
    })
  const search = new WhereToWatchSearch({ searchTmdbTitles }, clock)
  const shown = () => search.results.map(({ title }) => title)
  return { search, clock, asked, shown }
}

test('searches when typing pauses, from three letters on; the search key searches immediately', () => {
  const { search, clock, asked } = open()
  search.type('fa')
  clock.advance(1000)
  search.type('far')
  clock.advance(500)
  search.type('faro')
  clock.advance(600)
  search.type('fa')
  void search.search()
  expect(asked.map(({ text }) => text)).toEqual(['faro', 'fa'])
})

test('a late answer neither replaces newer results nor fills a cleared field', async () => {
  const { search, asked, shown } = open()
  search.type('faro')
  void search.search()
  search.type('marea')
  void search.search()
  await asked[1]!.answer('Marea de abril')
  await asked[0]!.answer('El faro')
  expect(shown()).toEqual(['Marea de abril'])
  search.type('ciudad')
  void search.search()
  search.clear()
  await asked[2]!.answer('Ciudad sin martes')
  expect(shown()).toEqual([])
})

test('repeats a search only if it found nothing', async () => {
  const { search, asked, shown } = open()
  search.type('faro')
  void search.search()
  await asked[0]!.answer()
  void search.search()
  await asked[1]!.answer('El faro')
  void search.search()
  expect(asked).toHaveLength(2)
  expect(shown()).toEqual(['El faro'])
})

test('a failed search says so, clears the previous results and can be retried', async () => {
  const { search, asked, shown } = open()
  search.type('faro')
  void search.search()
  await asked[0]!.answer('El faro')
  search.type('marea')
  void search.search()
  await asked[1]!.fail()
  expect([search.hasFailed, shown()]).toEqual([true, []])
  void search.search()
  await asked[2]!.answer('Marea de abril')
  expect([search.hasFailed, shown()]).toEqual([false, ['Marea de abril']])
})

import { expect, test } from 'vitest'
import { newStreamItem, type SeriesInfo, type StreamItem } from '../../core/catalog'
import { ManualClock } from '../../core/clock'
import { SeriesInfoCache } from './SeriesInfoCache'

const info = (plot: string): SeriesInfo => ({ plot, cover: null, seasons: {} })
const minutes = (count: number) => count * 60_000

function cacheWith(answer: (address: string) => Promise<SeriesInfo | null> = async address => info(address)) {
  const clock = new ManualClock()
  const asked: string[] = []
  const fetchInfo = (address: string) => {
    asked.push(address)
    return answer(address)
  }
  return { cache: new SeriesInfoCache(fetchInfo, clock), clock, asked }
}

test('simultaneous requests for a series are shared, and the answer is cached for half an hour', async () => {
  const { cache, clock, asked } = cacheWith()
  const answers = await Promise.all([
    cache.fetchSeriesInfoCached('a', 'A'),
    cache.fetchSeriesInfoCached('a', 'A'),
  ])
  expect(answers).toEqual([info('A'), info('A')])
  clock.advance(minutes(30))
  // Reading an entry doesn't extend its lifetime.
  expect(cache.getFreshSeriesInfo('a')).toEqual(info('A'))
  clock.advance(1)
  expect(cache.peekSeriesInfo('a')).toBeUndefined()
  await cache.fetchSeriesInfoCached('a', 'A')
  expect(asked).toEqual(['A', 'A'])
})

test('asks the server again after an error or an empty answer', async () => {
  const answers = [async () => Promise.reject(new Error('gone')), async () => null, async () => info('there')]
  const { cache } = cacheWith(() => answers.shift()!())
  await expect(cache.fetchSeriesInfoCached('a', 'A')).rejects.toThrow('gone')
  expect(await cache.fetchSeriesInfoCached('a', 'A')).toBeNull()
  expect(await cache.fetchSeriesInfoCached('a', 'A')).toEqual(info('there'))
})

test('the 101st series replaces the one that was read longest ago', () => {
  const { cache } = cacheWith()
  for (let i = 0; i < 100; i++) cache.putSeriesInfo(`${i}`, info(`${i}`))
  cache.getFreshSeriesInfo('0')
  cache.peekSeriesInfo('1')
  cache.putSeriesInfo('100', info('100'))
  expect(['0', '1', '2'].map(key => cache.peekSeriesInfo(key)?.plot)).toEqual(['0', undefined, '2'])
})

test('prefetches the neighbours of the current series one by one, until the user leaves it', async () => {
  const series = ['a', 'b', 'c', 'd', 'e'].map(name => newStreamItem({ name, url: name, categoryName: '' }))
  const { cache, clock, asked } = cacheWith()
  cache.putSeriesInfo('b', info('b'))
  let isWanted = true
  const options = { addressOf: ({ name }: StreamItem) => name.toUpperCase(), isWanted: () => isWanted }
  void cache.prefetchNeighbourSeriesInfo(series, 2, options)
  await clock.advanceSettled(239)
  expect(asked).toEqual([])
  await clock.advanceSettled(1)
  expect(asked).toEqual(['A'])
  await clock.advanceSettled(120)
  expect(asked).toEqual(['A', 'D'])
  isWanted = false
  await clock.advanceSettled(1000)
  expect(asked).toEqual(['A', 'D'])
})

/*
 * Tests how BegunTitles turns history records into titles, and what goOn and remove do with them.
 * open supplies a fake history and list, each test calls load first, and the mocked player and
 * details page record what would have opened.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { newStreamItem, type StreamItem, type WatchHistory } from '../../core/catalog'
import { openTitleDetails } from '../details/openTitleDetails'
import { startPlayback } from '../player/startPlayback'
import type { AppObjects } from '../window/AppObjects'
import { BegunTitles } from './BegunTitles'

// Also replaces the module that BegunTitles loads with a dynamic import.
vi.mock('../player/startPlayback', () => ({ startPlayback: vi.fn(async () => ({})) }))
vi.mock('../details/openTitleDetails', () => ({ openTitleDetails: vi.fn(async () => {}) }))

/**
 * A film stopped at 300 seconds, with a total duration of 0, which means that its length is
 * unknown. fields come last and so override the defaults.
 */
const record = (streamId: string, fields: Partial<WatchHistory> = {}) =>
  ({
    ...{
      streamId,
      providerId: 8,
      type: 'movie',
      name: 'Marea',
      episodeId: '',
      isFinished: false,
      logo: null,
    },
    ...{ lastPosition: 300, totalDuration: 0, updatedAt: 0, displayName: null },
    ...fields,
  }) as WatchHistory

/**
 * The app has no catalog.recents, which follow reads, so the tests call load themselves.
 */
function open(history: WatchHistory[], { isTv = false, stored = [] as StreamItem[] } = {}) {
  const data = {
    getRecentWatchHistory: vi.fn(async () => history),
    getStreamsInKeySet: async (_: number, keys: string[]) => stored.filter(({ url }) => keys.includes(url)),
    // No row is found by id, so an item comes from its address or from its record.
    getStreamsByIds: async () => [],
    deleteWatchHistoryForStream: vi.fn(async () => {}),
  }
  const app = { catalog: { providers: [] }, device: { data } } as unknown as AppObjects
  return { begun: new BegunTitles(app, { isTv, most: 12 }), data }
}

const played = () => vi.mocked(startPlayback).mock.calls.map(([, what, options]) => ({ what, options }))

// Clears the recorded calls but keeps the fake implementations; the tests read calls by position.
beforeEach(() => void vi.clearAllMocks())

test('plays a film as stored in its list, including the adult mark, or else from its history record', async () => {
  const url = 'http://tv.example/marea'
  const stored = newStreamItem({ type: 'movie', name: 'Marea', url, categoryName: 'XXX', providerId: 8 })
  // The second film isn't in the list, but its key is an address, so an item can be built from the
  // record.
  const { begun } = open([record(url), record('http://tv.example/gone')], { stored: [stored] })
  await begun.load()
  for (const watch of begun.titles) expect(await begun.goOn(watch)).toBe(true)
  expect(played().map(({ what }) => 'film' in what && what.film)).toEqual([
    stored,
    expect.objectContaining({ url: 'http://tv.example/gone', providerId: 8, type: 'movie' }),
  ])
})

test('a film of unknown length resumes on phones, and restarts on TVs', async () => {
  for (const isTv of [false, true]) {
    const { begun } = open([record('http://tv.example/marea')], { isTv })
    await begun.load()
    await begun.goOn(begun.titles[0]!)
  }
  // The phone runs first and resumes at 300; on the TV there are no resume seconds, so goOn passes
  // 'start'.
  expect(played().map(({ options }) => options?.from)).toEqual([300, 'start'])
})

test('a series opens where the user left off; an old record whose row is gone opens nothing', async () => {
  const { begun } = open([
    record('http://tv.example/puerto', { type: 'series', episodeId: '7' }),
    record('123'),
  ])
  await begun.load()
  expect(await begun.goOn(begun.titles[0]!)).toBe(true)
  expect(vi.mocked(openTitleDetails).mock.calls[0]![1]).toEqual({ goOn: true })
  // "123" is neither in the list nor an address, so there is nothing to open.
  expect(await begun.goOn(begun.titles[1]!)).toBe(false)
})

test('removes a title immediately, and restores it if its history can’t be deleted', async () => {
  const { begun, data } = open([record('a'), record('b')])
  await begun.load()
  data.deleteWatchHistoryForStream.mockRejectedValueOnce(new Error('The disk is full'))
  // Not awaited yet: the title must leave the list before the deletion has finished. The reload
  // after the failure then brings it back in its old place.
  const removal = begun.remove(begun.titles[0]!)
  expect(begun.titles.map(({ key }) => key)).toEqual(['b'])
  await removal
  expect(begun.titles.map(({ key }) => key)).toEqual(['a', 'b'])
})

test('tells copies of a film apart', async () => {
  const names = ['ES - Marea (2024)', '4K - Marea (2024)', 'EN - Marea (2024)', 'Marea TV']
  // The index gives each copy its own address, so they stay separate titles.
  const { begun } = open(names.map((name, i) => record(`http://tv.example/${i}`, { name })))
  await begun.load()
  // The prefix moves behind the name and the year goes, whereas "Marea TV" stays as it is.
  expect(begun.titles.map(({ record }) => begun.nameOf(record))).toEqual([
    'Marea ES',
    'Marea 4K',
    'Marea EN',
    'Marea TV',
  ])
})

import { observable, runInAction, when } from 'mobx'
import { expect, onTestFinished, test } from 'vitest'
import { newProvider, newStreamItem, type WatchHistory } from '../../core/catalog'
import type { AppObjects } from '../window/AppObjects'
import { TitleCopies } from './TitleCopies'

const copy = (name: string) =>
  newStreamItem({ name, url: name, providerId: 7, categoryName: 'Cine', type: 'movie' })
const [uhd, hd, english] = ['Faro 4K', 'Faro HD', 'EN - Faro'].map(copy) as ReturnType<typeof copy>[]

/** A record of a copy that was left in the middle. */
const watched = (streamId: string, fields: Partial<WatchHistory> = {}) =>
  ({
    ...{ streamId, providerId: 7, episodeId: '', type: 'movie', isFinished: false },
    ...{ lastPosition: 60, totalDuration: 600 },
    ...fields,
  }) as WatchHistory

function open(history: WatchHistory[], chosen?: typeof uhd) {
  const app = {
    catalog: observable({
      edition: '1',
      languages: ['ES'],
      providers: [{ ...newProvider({ isM3u: false, name: 'Casa', isActive: true }), id: 7 }],
      recents: { watchHistoryRevision: 0 },
    }),
    device: { data: { getRecentWatchHistory: async () => [...history] } },
  }
  const copies = new TitleCopies(app as unknown as AppObjects, () => chosen)
  runInAction(() => (copies.found = [uhd!, hd!, english!]))
  onTestFinished(copies.follow())
  const watch = (record: WatchHistory) => {
    history.unshift(record)
    runInAction(() => app.catalog.recents.watchHistoryRevision++)
  }
  return { copies, watch }
}

const episode = { type: 'series', episodeId: '12', isFinished: true } as const

test.each<[string, WatchHistory[], typeof uhd]>([
  ['the copy being watched', [watched('Marea'), watched('Faro HD'), watched('EN - Faro')], hd],
  ['the copy being watched, even in another language', [watched('EN - Faro')], english],
  ['the copy in which an episode was finished', [watched('Faro HD', episode), watched('EN - Faro')], hd],
  ['the best one after the last episode', [watched('Faro HD', { ...episode, isLastEpisode: true })], uhd],
  [
    'the best one after the film was finished in any copy',
    [watched('EN - Faro', { isFinished: true }), watched('Faro HD')],
    uhd,
  ],
  [
    'the copy being watched if another one was only tried',
    [watched('Faro HD', { lastPosition: 20 }), watched('EN - Faro')],
    english,
  ],
  [
    'the copy in which the next episode has just begun',
    [watched('Faro HD', { ...episode, isFinished: false, lastPosition: 20 }), watched('EN - Faro', episode)],
    hd,
  ],
  [
    'the next episode of an M3U list after the one before it',
    [
      watched('Faro HD', { type: 'series', name: 'Faro S01 E02', lastPosition: 0 }),
      watched('Faro 4K', { type: 'series', name: 'Faro S01 E01', lastPosition: 590 }),
    ],
    hd,
  ],
  ['the best one if others were only opened', [watched('Faro HD', { lastPosition: 0 })], uhd],
  [
    'the best one if the same address was watched in another list',
    [watched('Faro HD', { providerId: 8 })],
    uhd,
  ],
])('offers %s', async (_, history, first) => {
  const { copies } = open(history)
  await new Promise(setImmediate)
  expect([copies.best, copies.sorted[0]]).toEqual([first, first])
})

test('after watching another copy, offers that one where it was left, but keeps the order', async () => {
  const { copies, watch } = open([watched('Faro HD')])
  await when(() => copies.best === hd)
  const { sorted } = copies
  watch(watched('EN - Faro', { lastPosition: 200 }))
  await when(() => copies.best === english)
  expect(copies.sorted).toEqual(sorted)
  expect(copies.resumeSecondsOf(english!)).toBe(200)
})

test('a copy in another language replaces the one chosen in a list only if it is watched from the page', async () => {
  const { copies, watch } = open([watched('EN - Faro', { updatedAt: 1 })], copy('ES - Faro'))
  await new Promise(setImmediate)
  expect([copies.best, copies.sorted]).toEqual([uhd, [uhd, hd, english]])
  watch(watched('EN - Faro', { updatedAt: 2, lastPosition: 20 }))
  await new Promise(setImmediate)
  expect(copies.best).toBe(uhd)
  watch(watched('EN - Faro', { updatedAt: 3 }))
  await when(() => copies.best === english)
  expect(copies.sorted).toEqual([uhd, hd, english])
})

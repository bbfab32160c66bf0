/*
 * Runs TvTitle against a fake catalog, a clock moved by hand and metadata that stays in its
 * loading state until told otherwise. `openTitle` builds these, starts `follow()` and returns
 * handles, so a test decides the order in which time passes, the service answers and an import
 * replaces the item. The copies are checked after `settled()`, or after moving the clock when no
 * search is expected to finish.
 */
import { observable, runInAction, when } from 'mobx'
import { expect, onTestFinished, test } from 'vitest'
import { newProvider, type StreamItem, type WatchHistory } from '../../../core/catalog'
import { ManualClock } from '../../../core/clock'
import type { TmdbDetails } from '../../../core/discovery/tmdbDetails'
import { titleOfItem } from '../../../core/titles/copies'
import type { KnownTitle } from '../../../core/titles/sameTitle'
import { titleItem } from '../../../device/discovery/discovery.fixture'
import type { AppObjects } from '../../window/AppObjects'
import type { TitleMetadata } from '../TitleMetadata'
import { type OpenedTitle, TvTitle } from './TvTitle'

const uhd = titleItem('4K - Norte')
const own = titleItem('ES - Norte')
const other = titleItem('Norte y Sur')

/**
 * Opens a title's page. `lists` maps a name to the copies found for it in the user's lists. The metadata service only
 * answers when the test calls `answer`. `watched` has the position and length of films, newest first.
 */
function openTitle(
  opened: Partial<OpenedTitle>,
  { lists = {}, watched = {} }: { lists?: Record<string, StreamItem[]>; watched?: Record<string, number[]> },
) {
  const clock = new ManualClock()
  const { title = opened.item?.name ?? '' } = opened
  // With `deep: false` MobX tracks the replacement of these fields but leaves the assigned
  // `details` object as it is.
  const metadata = observable({ isLoading: true, details: undefined, tmdbId: undefined }, {}, { deep: false })
  // Entries keep the insertion order of these string keys, so the first key in `watched` is the
  // newest. `{ a: [300, 600] }` becomes a record with stream `a`, position 300 and length 600.
  const history = Object.entries(watched).map(([streamId, [lastPosition, totalDuration]]) => ({
    ...{ streamId, providerId: 1, episodeId: '', isFinished: false },
    ...{ lastPosition, totalDuration },
  }))
  // Does nothing until `page.follow()` registers its callback through `followItem`, so
  // `importAgain` depends on that call having been made.
  let replaceItem = (_today: StreamItem) => {}
  const app = {
    catalog: observable({
      edition: '1',
      languages: [],
      followItem(_: unknown, replace: typeof replaceItem) {
        replaceItem = replace
        return () => {}
      },
      providers: [{ ...newProvider({ isM3u: true, name: '' }), id: 1, isActive: true }],
      recents: { watchHistoryRevision: 0 },
      titles: {
        // Returns the copies of the first known name that has a list, so the order of `names`
        // decides. Names without a list give undefined and are skipped, and no match at all gives
        // an empty array.
        matchTitle: async (_: string, { names }: KnownTitle) =>
          names.map(name => lists[name]).find(copies => copies) ?? [],
      },
    }),
    device: {
      data: { getRecentWatchHistory: async () => history as WatchHistory[] },
      discovery: { fetchWatchProviders: async () => ({ providers: [] }) },
    },
  }
  const page = new TvTitle(
    app as unknown as AppObjects,
    {
      kind: 'movie',
      title,
      known: opened.item ? titleOfItem(opened.item) : { names: [title] },
      item: opened.item,
      isCopyChosen: opened.isCopyChosen,
    },
    metadata as unknown as TitleMetadata,
    clock,
  )
  const leave = page.follow()
  onTestFinished(leave)
  return {
    title: page,
    clock,
    leave,
    /** Simulates an import that has changed the address of the opened item. */
    importAgain: (today: StreamItem) =>
      runInAction(() => {
        // The reaction to the edition waits for the end of the action. By then `replaceItem` has
        // stored the new item, so the search it starts compares against the new address.
        app.catalog.edition = '2'
        replaceItem(today)
      }),
    // A new search sets `isSearching` before its first await, so calling this right after
    // `importAgain` waits for the new search instead of seeing the old result.
    settled: () => when(() => !page.isSearching),
    answer: (details?: Partial<TmdbDetails>) =>
      runInAction(() => Object.assign(metadata, { isLoading: false, details })),
  }
}

// The service never answers here. At 399 ms the page still waits for its names, and at 400 ms it
// searches by the item's own name.
test('shows the opened film immediately, then its best version first', async () => {
  const { title, clock, settled } = openTitle({ item: own }, { lists: { Norte: [uhd, own] } })
  expect([title.best, title.name]).toEqual([own, 'Norte'])
  await clock.advanceSettled(399)
  expect(title.versions).toEqual([own])
  await clock.advanceSettled(1)
  await settled()
  expect(title.versions).toEqual([uhd, own])
})

test('a better copy in another language doesn’t replace the one chosen in a list', async () => {
  const french = titleItem('FR - Norte 4K')
  const lists = { Norte: [french, own] }
  const { title, answer, settled } = openTitle({ item: own, isCopyChosen: true }, { lists })
  answer()
  await settled()
  expect(title.versions).toEqual([own, french])
})

// The search finds `other` but not `own`, so `own` is kept as the unfound copy in front of the
// results.
test('the opened film stays first if the service mistook it for another', async () => {
  const { title, answer, settled } = openTitle({ item: own }, { lists: { 'Norte y Sur': [other] } })
  answer({ title: 'Norte y Sur' })
  await settled()
  expect(title.versions).toEqual([own, other])
})

test.each([
  ['by the name that the opener knows', { title: 'North' }, [uhd]],
  ['by its original name', { title: 'Nord', originalTitle: 'Sur' }, [other]],
  ['nowhere', undefined, []],
])('a title from the service is found %s', async (_, details, versions) => {
  // "North" is not a key in `lists`, so that case relies on the opener's "Norte". The other two
  // start from "Nada", which finds nothing before the answer.
  const known = details?.title === 'North' ? 'Norte' : 'Nada'
  const { title, clock, answer, settled } = openTitle(
    { title: known },
    { lists: { Norte: [uhd], Sur: [other] } },
  )
  await clock.advanceSettled(5000)
  // Without an opened item the first search starts at once. "Norte" ends it, while "Nada" keeps it
  // open because the service might still supply another name.
  expect(title.isSearching).toBe(known === 'Nada')
  answer(details)
  await settled()
  expect(title.versions).toEqual(versions)
})

test.each<[string, Partial<OpenedTitle>]>([
  ['a film in the user’s list', { item: uhd, isCopyChosen: true }],
  ['a title on the home', { title: 'Norte' }],
])('"Continuar" on the page of %s resumes the version that was watched last', async (_, opened) => {
  // `own` comes first and is therefore the newest, although `uhd` was watched further. The
  // expected position is 300, not 400.
  const watched = { [own.url]: [300, 600], [uhd.url]: [400, 600] }
  const { title, answer, settled } = openTitle(opened, { lists: { Norte: [uhd, own] }, watched })
  answer({ title: 'Norte' })
  await settled()
  expect([title.best, title.resumeSeconds]).toEqual([own, 300])
})

test('an import that changes the addresses leaves one copy of the opened film, with its resume position', async () => {
  const today = { ...own, url: 'tomorrow' }
  const lists = { Norte: [own] }
  const { title, answer, settled, importAgain } = openTitle(
    { item: own },
    { lists, watched: { [today.url]: [300, 600] } },
  )
  answer()
  await settled()
  lists.Norte = [today]
  importAgain(today)
  await settled()
  expect(title.versions).toEqual([today])
  // The history is read asynchronously and apart from the search, so the position may arrive after
  // `settled()`.
  await when(() => title.resumeSeconds === 300)
})

// Closing comes before the 400 ms wait is over. The wait still ends when the clock moves, but the
// search is no longer wanted and changes nothing.
test('ignores versions that are found after the page was closed', async () => {
  const { title, clock, leave } = openTitle({ item: own }, { lists: { Norte: [uhd, own] } })
  leave()
  await clock.advanceSettled(1000)
  expect(title.versions).toEqual([own])
})

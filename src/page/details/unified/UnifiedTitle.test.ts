/*
 * Tests UnifiedTitle against a fake app: a list that knows certain names, a service request that
 * can be made to fail, and mocked playback and navigation. open builds a title, starts it and
 * waits for its lookups, so the tests begin with a settled state. They cover the search for
 * copies, the guard against repeated presses, retrying the services, and their order.
 */
import { expect, test, vi } from 'vitest'
import { newProvider, newStreamItem, type TitleKind } from '../../../core/catalog'
import { ManualClock } from '../../../core/clock'
import type { TmdbDetails } from '../../../core/discovery/tmdbDetails'
import type { KnownTitle } from '../../../core/titles/sameTitle'
import { startPlayback } from '../../player/startPlayback'
import type { AppObjects } from '../../window/AppObjects'
import { openTitleDetails } from '../openTitleDetails'
import type { TitleMetadata } from '../TitleMetadata'
import { knownServicesFirst, UnifiedTitle } from './UnifiedTitle'

// Vitest moves these mocks above the imports, so UnifiedTitle gets the fakes too.
vi.mock('../../player/startPlayback', () => ({ startPlayback: vi.fn(async () => {}) }))
vi.mock('../openTitleDetails', () => ({ openTitleDetails: vi.fn(async () => {}) }))

/**
 * Opens a title whose list holds copies under the names in owned. Also returns the names asked for
 * in each search, and the mock that stands for the service request.
 */
async function open(owned: string[], kind: TitleKind = 'movie') {
  // The id is that of the copies made below; without a matching provider, watch would show a
  // message instead of playing.
  const provider = { ...newProvider({ isM3u: false, name: 'Casa', isActive: true }), id: 7 }
  const asked: string[][] = []
  // Finds no services by default, so that loadOffers stays ready to request them again.
  const fetchWatchProviders = vi.fn(async () => ({ providers: [] }))
  const app = {
    catalog: {
      edition: '1',
      languages: [],
      recents: { watchHistoryRevision: 0 },
      providers: [provider],
      titles: {
        async matchTitle(type: TitleKind, { names }: KnownTitle) {
          asked.push([...names])
          return names
            .filter(name => owned.includes(name))
            .map(name => newStreamItem({ name, url: name, providerId: 7, categoryName: 'Cine', type }))
        },
      },
    },
    device: {
      discovery: { fetchWatchProviders },
      data: { getRecentWatchHistory: async () => [] },
    },
  } as unknown as AppObjects
  const details = { title: 'Faro', originalTitle: 'Lighthouse' } as TmdbDetails
  // Already loaded, so the second search, which waits for the metadata, can start as soon as the
  // first finds nothing.
  const metadata = { isLoading: false, details } as TitleMetadata
  const known = { names: ['El faro'], year: 2019 }
  const title = new UnifiedTitle(app, { kind, tmdbId: 5, title: 'El faro', known }, metadata)
  title.follow()
  await new ManualClock().advanceSettled(0)
  return { title, asked, fetchWatchProviders }
}

// A hit under the first name ends the search after one request. Otherwise a second one adds the
// two names from the details, and isLookedUp is true even if that finds nothing.
test.each([
  ['the name on the home', ['El faro', 'Lighthouse'], [['El faro']], 'El faro'],
  ['its original name', ['Lighthouse'], [['El faro'], ['El faro', 'Faro', 'Lighthouse']], 'Lighthouse'],
  ['no name at all', [], [['El faro'], ['El faro', 'Faro', 'Lighthouse']], undefined],
])('the user’s copy is found under %s', async (_, owned, asked, found) => {
  const opened = await open(owned)
  expect([opened.asked, opened.title.isLookedUp, opened.title.copies[0]?.name]).toEqual([asked, true, found])
})

test('plays a film or opens the seasons of a series, once however often it is pressed', async () => {
  const film = (await open(['El faro'])).title
  // Neither call is awaited before the other starts, so the second finds isOpening set and
  // returns.
  await Promise.all([film.watch(film.copies[0]!), film.watch(film.copies[0]!)])
  const series = (await open(['El faro'], 'series')).title
  await series.watch(series.copies[0]!)
  expect(vi.mocked(startPlayback).mock.calls.map(([, what]) => what)).toEqual([
    { type: 'movie', film: film.copies[0] },
  ])
  expect(vi.mocked(openTitleDetails).mock.calls.map(([item]) => item)).toEqual([series.copies[0]])
  expect(series.isOpening).toBe(false)
})

test('requests the services again while there are none', async () => {
  const { title, fetchWatchProviders } = await open([])
  const provider = { providerId: 8, providerName: 'Netflix', logoUrl: '', offers: [] }
  fetchWatchProviders.mockRejectedValueOnce(new Error('No network'))
  await title.loadOffers()
  expect(title.haveOffersFailed).toBe(true)
  fetchWatchProviders.mockResolvedValueOnce({ providers: [provider] } as never)
  await title.loadOffers()
  await title.loadOffers()
  // One request by follow, one that fails and one that succeeds make three; the last loadOffers
  // sends none, because services are there.
  expect(fetchWatchProviders).toHaveBeenCalledTimes(3)
  expect(title.haveOffersFailed).toBe(false)
  expect(title.offers.providers).toEqual([provider])
})

test('lists the most common services first, by id or by name', () => {
  const service = (providerId: number, providerName: string) => ({
    providerId,
    providerName,
    logoUrl: '',
    offers: [],
  })
  // " prime video" is recognised by its trimmed name, "Alquiler Rakuten" by id 35. Both groups are
  // sorted by the untrimmed name, so the leading space puts the first one ahead of "Alquiler".
  const sorted = knownServicesFirst([
    service(1, 'Abacus'),
    service(337, 'Disney+'),
    service(2, 'Zenit'),
    service(9, ' prime video'),
    service(35, 'Alquiler Rakuten'),
  ])
  expect(sorted.map(({ providerName }) => providerName)).toEqual([
    ' prime video',
    'Alquiler Rakuten',
    'Disney+',
    'Abacus',
    'Zenit',
  ])
})

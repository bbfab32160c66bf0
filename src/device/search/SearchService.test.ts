/*
 * Runs searches, suggestions and mood classification against a test store and a simulated model
 * and cloud. `openSearch` imports a list and connects the service to a manual clock, so rests and
 * limits pass only when a test advances it. One world serves the whole file and its request log
 * keeps growing, so tests compare counts taken before and after. Faults are switched on with
 * `spoil` and last until the function it returns is called, so a test must end them before it
 * expects normal answers.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Fault, startWorld, type World } from '../../../test/world'
import { oddAnswers, oddMoods } from '../../../test/world/model'
import { CloudError } from '../../core/account/cloudError'
import type { DocumentWrite } from '../../core/account/documents'
import { additionalInfo, type NewStreamItem, newStreamItem, type StreamItem } from '../../core/catalog'
import { ManualClock } from '../../core/clock'
import { isMoodClassifierKeyMissing } from '../../core/moods'
import { CatalogWriter } from '../data/catalogWriter'
import { DataService } from '../data/dataService'
import { openTestStore } from '../data/store.fixture'
import { storeItems } from '../data/storeItems.fixture'
import { StoredPreferences } from '../platform/preferences'
import { AiKeyStore } from './AiKeyStore'
import type { AiSearchResult } from './api'
import { SearchService } from './SearchService'

let world: World
beforeAll(async () => {
  world = await startWorld()
  vi.stubEnv('TELVANE_MODEL_API', world.model.base)
})
afterAll(async () => {
  vi.unstubAllEnvs()
  await world.close()
})

/**
 * The address follows from type and name, so importing the same item again gives it the same
 * address, by which its kept mood is found.
 */
const item = (type: 'live' | 'movie' | 'series', name: string, fields: Partial<NewStreamItem> = {}) =>
  newStreamItem({ type, name, url: `http://h/${type}/${name}`, categoryName: 'Varios', ...fields })

/**
 * Without `proxy`, cloud calls fail as if no model were set up there. With it, the function runs
 * on each call, so a test can change the reply midway.
 */
async function openSearch(list: StreamItem[], { proxy }: { proxy?: () => unknown } = {}) {
  const store = await openTestStore()
  const data = new DataService(store.connection, store.secrets, store.storeOptions.documents)
  const writer = new CatalogWriter(store.storeOptions)
  const replace = (items: StreamItem[]) => storeItems(writer.replaceCatalog(store.provider.id), items)
  await replace(list)
  const preferences = await StoredPreferences.open(`${store.storeOptions.documents}/preferences.json`)
  const aiKeys = new AiKeyStore(store.secrets, preferences)
  const clock = new ManualClock()
  const history: DocumentWrite[] = []
  const call = vi.fn(async () => {
    if (!proxy) throw new CloudError('functions', 'failed-precondition', 'no model')
    return proxy()
  })
  const cloud = {
    call,
    currentUser: { uid: 'eva', email: null },
    documents: { write: async (writes: DocumentWrite[]) => void history.push(...writes) },
  }
  const { documents: folder } = store.storeOptions
  // Opening a second service on the same folder, data and keys imitates a restart of the program.
  const openService = () =>
    new SearchService({ data: () => data, aiKeys, clock, folder, cloud: cloud as never })
  const service = openService()
  const search = async (query: string, wishes = {}) =>
    namesOf(await service.searchCatalogWithAi({ query, ...wishes }))
  const providerId = store.provider.id
  // Keeps the page's order, on which some tests rely, and lists films without a mood as undefined.
  const moods = async () => {
    const films = await data.findStreamsPage({ providerId, type: 'movie', limit: 500 })
    return Object.fromEntries(films.map(film => [film.name, additionalInfo(film)?.mood]))
  }
  return { service, openService, search, aiKeys, clock, call, history, replace, providerId, data, moods }
}

const namesOf = ({ live, movies, series }: AiSearchResult) =>
  [live, movies, series].map(items => items.map(({ name }) => name))

const modelRequests = () => world.requests.filter(({ address }) => address.includes('/model/'))

const list = [
  item('movie', 'Umbral'),
  item('series', 'El umbral'),
  item('live', 'Terror TV'),
  item('live', 'Eurosport 1'),
]

test('asks no model if a name or group matches, and only once about a mood', async () => {
  const { search, aiKeys, history } = await openSearch(list)
  await aiKeys.saveUserGeminiKey(world.model.key)
  const before = modelRequests().length
  expect(await search('el umbral')).toEqual([[], ['Umbral'], ['El umbral']])
  expect(modelRequests()).toHaveLength(before)
  const found = [['Terror TV'], ['Umbral'], ['El umbral']]
  expect(await search('algo de miedo')).toEqual(found)
  // Trimmed and lower-cased, this is the phrase just asked about, so the cached words answer it.
  expect(await search(' Algo de MIEDO ')).toEqual(found)
  const asked = modelRequests().slice(before)
  expect(asked).toHaveLength(1)
  expect(asked[0]!.address).not.toContain(world.model.key)
  // The third search repeats the last phrase apart from case and spaces, so it isn't recorded.
  expect(history.map(write => 'set' in write && write.set.query)).toEqual(['el umbral', 'algo de miedo'])
})

test('after three requests in a minute, the key rests and searches continue without it', async () => {
  const { search, aiKeys, clock } = await openSearch(list)
  await aiKeys.saveUserGeminiKey(world.model.key)
  const states: boolean[] = []
  const line = await aiKeys.onAiStateChange(({ isResting }) => states.push(isResting))
  const before = modelRequests().length
  for (const phrase of ['xyz', 'zyx', 'yzx']) await search(phrase)
  // The fourth request is refused with a wait of 60 seconds, since the clock hasn't moved: 60 - 0.
  // The key rests that long, and the built-in words still find the sports channel.
  expect(await search('quiero algo de deportes')).toEqual([['Eurosport 1'], [], []])
  expect(await search('cosas de miedo')).toEqual([[], [], []])
  await vi.waitFor(() => expect(states).toEqual([false, true]))
  // One millisecond past the minute ends the rest and also empties the limiter, which still counts
  // a request that is exactly 60,000 milliseconds old.
  clock.advance(60_001)
  await vi.waitFor(() => expect(states).toEqual([false, true, false]))
  expect((await search('cosas de miedo'))[0]).toEqual(['Terror TV'])
  expect(modelRequests()).toHaveLength(before + 4)
  line[Symbol.dispose]()
})

// The last entry overrides the `silence` of oddAnswers, which the next test uses to keep a search
// waiting.
test.each<[string, Fault]>(Object.entries({ ...oddAnswers, silence: { hangUp: true } }))(
  'if the model answers with %s, uses built-in related words and asks again later',
  async (_, fault) => {
    const log = vi.spyOn(console, 'debug')
    const { search, aiKeys, call, clock } = await openSearch(list)
    await aiKeys.saveUserGeminiKey(world.model.key)
    const mend = world.spoil(':generateContent', fault)
    expect(await search('algo de deportes')).toEqual([['Eurosport 1'], [], []])
    expect(await search('algo de miedo')).toEqual([[], [], []])
    mend()
    clock.advance(60_001)
    expect((await search('algo de miedo'))[0]).toEqual(['Terror TV'])
    expect(call).not.toHaveBeenCalled()
    expect(log.mock.calls.join()).not.toContain(world.model.key)
  },
)

test('asks a failing model once a minute, shows results without waiting for a slow one, and uses a new key immediately', async () => {
  // Shares a word with the phrase, so there is something to show and the wait for the model is
  // limited to three seconds.
  const { search, aiKeys, clock } = await openSearch([...list, item('movie', 'Cosas de casa')])
  await aiKeys.saveUserGeminiKey(world.model.key)
  const before = modelRequests().length
  const mend = world.spoil(':generateContent', oddAnswers.silence)
  const found = search('cosas de miedo')
  // The search sets its three-second timer before the request goes out. Once the request is seen,
  // the clock can advance without missing that timer.
  await vi.waitFor(() => expect(modelRequests()).toHaveLength(before + 1))
  clock.advance(3001)
  expect(await found).toEqual([[], ['Cosas de casa'], []])
  mend()
  const down = world.spoil(':generateContent', oddAnswers.tooManyRequests)
  // The first phrase is refused and starts the rest, so the other two send nothing: one request
  // more than before.
  for (const phrase of ['xyz', 'zyx', 'algo de miedo']) await search(phrase)
  expect(modelRequests()).toHaveLength(before + 2)
  down()
  // Saving even the same key reports a change, which ends the rest without advancing the clock.
  // The search that follows makes the third request within the minute, the last that the limiter
  // grants.
  await aiKeys.saveUserGeminiKey(`${world.model.key}`)
  expect((await search('algo de miedo'))[0]).toEqual(['Terror TV'])
})

test('replaces a discontinued model with the newest of its kind', async () => {
  vi.stubEnv('TELVANE_MODEL_NAME', 'gemini-1.5-flash-lite')
  const { search, aiKeys } = await openSearch(list)
  await aiKeys.saveUserGeminiKey(world.model.key)
  const before = modelRequests().length
  expect((await search('algo de miedo'))[0]).toEqual(['Terror TV'])
  await search('cosas de niños')
  const asked = modelRequests().slice(before)
  // The old name fails, the empty name is the request for the list of models, and the phrase is
  // then sent to the newest one. The second search goes straight there.
  expect(asked.map(({ address }) => /models\/?([^:?]*)/.exec(address)![1])).toEqual([
    'gemini-1.5-flash-lite',
    '',
    'gemini-3-flash-lite',
    'gemini-3-flash-lite',
  ])
  vi.stubEnv('TELVANE_MODEL_NAME', undefined)
})

test('without a key, asks the cloud for related words, and doesn’t remember its refusals as answers', async () => {
  let terms: string[] | CloudError = new CloudError('functions', 'unavailable')
  const { search, call, clock } = await openSearch(list, {
    proxy: () => {
      if (terms instanceof CloudError) throw terms
      return { terms }
    },
  })
  expect(await search('balón')).toEqual([[], [], []])
  clock.advance(60_001)
  // An empty list is an answer, not a failure, so no rest starts and the next phrase is asked at
  // once.
  terms = []
  expect(await search('quiero deportes')).toEqual([['Eurosport 1'], [], []])
  terms = ['euro']
  expect(await search('balón')).toEqual([['Eurosport 1'], [], []])
  terms = new CloudError('functions', 'resource-exhausted')
  expect(await search('algo de tenis')).toEqual([[], [], []])
  // The rest is over after this, so only the daily limit can keep the last phrase from the cloud.
  // The four calls are balón twice, deportes and tenis.
  clock.advance(60_001)
  await search('algo de golf')
  expect(call).toHaveBeenCalledTimes(4)
})

test('suggestions mix the favourite groups, and stay the same for the same seed', async () => {
  const group = (categoryName: string, count: number) =>
    Array.from({ length: count }, (_, i) => item('movie', `${categoryName} ${i}`, { categoryName }))
  const { service, providerId } = await openSearch([
    ...group('Drama', 40),
    ...group('Terror', 2),
    ...group('Otro', 9),
  ])
  const sample = async (seed: number) => {
    // The blank group adds nothing, and Drama must match despite its trailing space: with two
    // films in Terror, the other eight have to come from there.
    const request = { providerId, movieGroups: ['Terror', ' ', 'Drama '], seriesGroups: [], limit: 10, seed }
    const { movies, series } = await service.sampleFavoriteGroupTitles(request)
    expect(series).toEqual([])
    return movies.map(({ name }) => name)
  }
  const today = await sample(1)
  expect(await sample(1)).toEqual(today)
  expect(await sample(2)).not.toEqual(today)
  expect(new Set(today).size).toBe(10)
  expect(today.filter(name => name.startsWith('Terror'))).toHaveLength(2)
  expect(today.filter(name => name.startsWith('Otro'))).toEqual([])
})

const films = (count: number) => Array.from({ length: count }, (_, i) => item('movie', `Film ${i + 100}`))

test('assigns moods to two hundred films, favourites and the newest first, twenty per request', async () => {
  const { service, aiKeys, data, providerId, moods } = await openSearch(films(250))
  const list = await data.findStreamsPage({ providerId, type: 'movie', limit: 250 })
  for (const film of list.slice(0, 30)) await data.setStreamFavorite(film.id, true)
  await aiKeys.saveUserGeminiKey(world.model.key)
  const before = modelRequests().length
  const progress: number[][] = []
  const result = await service.classifyCatalogMoods((...counts) => progress.push(counts))
  expect(result).toEqual({ classified: true, upToDate: false, processedCount: 200, totalCount: 200 })
  // Progress comes before each of the ten batches and once at the end: 0, 20 and so on up to 200.
  expect(progress).toEqual(Array.from({ length: 11 }, (_, i) => [20 * i, 200]))
  expect(modelRequests()).toHaveLength(before + 10)
  const known = Object.values(await moods())
  // In the page's order, the 30 favourites come first and the 170 newest last, which makes 200;
  // the 50 between them are left out.
  expect(known.map(Boolean)).toEqual([
    ...Array(30).fill(true),
    ...Array(50).fill(false),
    ...Array(170).fill(true),
  ])
  expect(await service.classifyCatalogMoods(() => {})).toMatchObject({ upToDate: true, totalCount: 200 })
  expect(modelRequests()).toHaveLength(before + 10)
})

test('keeps moods after an import and a restart, and asks about no adult films', async () => {
  const adult = () => item('movie', 'Velada', { categoryName: 'XXX | Adultos' })
  const list = () => [item('movie', 'ES HD - Umbral 4K (2021)'), adult()]
  const { service, openService, aiKeys, replace, moods } = await openSearch(list())
  await aiKeys.saveUserGeminiKey(world.model.key)
  await service.classifyCatalogMoods(() => {})
  // The question carries the cleaned title, without language, quality or year, and leaves out the
  // adult film.
  expect(JSON.parse(modelRequests().at(-1)!.body).contents[0].parts[0].text).toMatch(/\["Umbral"\]/)
  const known = await moods()
  expect(Object.values(known)).toEqual([expect.any(String), undefined])
  await service.stop()
  await replace(list())
  // Known moods are restored before a key is looked for, so the next run succeeds without one.
  await aiKeys.removeUserGeminiKey()
  const reopened = openService()
  expect(await reopened.classifyCatalogMoods(() => {})).toMatchObject({ upToDate: true, totalCount: 1 })
  expect(await moods()).toEqual(known)
  // Needs no key if there are only adult films.
  await replace([adult()])
  expect(await reopened.classifyCatalogMoods(() => {})).toMatchObject({ upToDate: true, totalCount: 0 })
})

test('sends no titles without a key, with a paused one or without its window', async () => {
  const { service, aiKeys, moods } = await openSearch(films(60))
  const before = modelRequests().length
  const withoutKey = await service.classifyCatalogMoods(() => {}).catch(error => error)
  expect(isMoodClassifierKeyMissing(withoutKey)).toBe(true)
  await aiKeys.saveUserGeminiKey(world.model.key)
  await aiKeys.setGeminiExpansionEnabled(false)
  // The stored key counts as present, so there is no error, but being switched off it ends the
  // loop before the first batch. With a count of 0, neither outcome is true.
  expect(await service.classifyCatalogMoods(() => {})).toMatchObject({ classified: false, upToDate: false })
  await aiKeys.setGeminiExpansionEnabled(true)
  // Progress is reported before the titles are sent, so a failing callback stops the run in time.
  const closed = vi.fn(async () => Promise.reject(new Error('The window is gone')))
  await expect(service.classifyCatalogMoods(closed)).rejects.toThrow()
  expect(modelRequests()).toHaveLength(before)

  // The key is read before progress is reported, so the batch that starts at 20 still goes out
  // with it. The next round finds the key switched off: two requests, 40 films.
  await service.classifyCatalogMoods(done => done === 20 && aiKeys.setGeminiExpansionEnabled(false))
  expect(modelRequests()).toHaveLength(before + 2)
  expect(Object.values(await moods()).filter(Boolean)).toHaveLength(40)
})

test('stops asking about moods after the first failed request', async () => {
  const { service, aiKeys } = await openSearch(films(60))
  await aiKeys.saveUserGeminiKey(world.model.key)
  const before = modelRequests().length
  const mend = world.spoil(':generateContent', oddAnswers.tooManyRequests)
  expect(await service.classifyCatalogMoods(() => {})).toMatchObject({ classified: false, upToDate: false })
  expect(modelRequests()).toHaveLength(before + 1)
  mend()
})

test.each([
  ['fewerTitles', 1],
  ['otherSpelling', 0],
  ['unknownMood', 0],
  ['brokenOff', 0],
] as const)(
  'uses only the valid part of an answer with %s, and asks for the rest again',
  async (odd, sensible) => {
    const { service, aiKeys, moods } = await openSearch([item('movie', 'Umbral'), item('movie', 'Marea')])
    await aiKeys.saveUserGeminiKey(world.model.key)
    const known = async () => Object.values(await moods()).filter(Boolean).length
    // The service asks about the newest film first.
    const mend = world.spoil(':generateContent', oddMoods(['Marea', 'Umbral'])[odd])
    await service.classifyCatalogMoods(() => {})
    // Films without a valid mood stay unmarked, which is why the second run asks about them again;
    // with `fewerTitles`, that is one of the two.
    expect(await known()).toBe(sensible)
    mend()
    await service.classifyCatalogMoods(() => {})
    expect(await known()).toBe(2)
  },
)

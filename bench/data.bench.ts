/*
 * Times reads and writes of the data layer on one store of 300,000 items, which the first
 * measurement to run fills and the later ones reuse. Some of them change that store, by replacing
 * its list or reopening its database, so the readers fetch `data` from it anew. The module has a
 * second role: loaded as a worker thread, it replaces the list over and over until
 * `besideAnImport` terminates it.
 */
import { once } from 'node:events'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads'
import { titleOfItem } from '../src/core/titles/copies'
import { CatalogWriter } from '../src/device/data/catalogWriter'
import { storeItems } from '../src/device/data/storeItems.fixture'
import { fillStore } from './filledStore'
import { largeCatalog } from './largeCatalog'
import { type Measurement, timed } from './measurement'
import { plainInsert } from './plainInsert'

/**
 * Holds the promise rather than its result, so that callers arriving while the store is still
 * being filled share the same one.
 */
let store: ReturnType<typeof fillStore> | undefined
const filledStore = () => (store ??= fillStore())

/**
 * Runs the work one call after another, never in parallel. With 75 runs the result is entry 37 of
 * the sorted times, with 37 on either side.
 */
async function median(work: () => Promise<unknown>, times = 75): Promise<number> {
  const all: number[] = []
  for (let i = 0; i < times; i++) all.push(await timed(work))
  return all.sort((a, b) => a - b)[Math.floor(times / 2)]!
}

const replaceList: Measurement = {
  name: 'data: replace a list of 300,000 items',
  async measure() {
    const { folder, writer, items, providerId } = await filledStore()
    const floors: number[] = []
    const replacements: number[] = []
    // Each round needs a file of its own, because `plainInsert` creates its table and would fail
    // where one exists.
    for (let round = 0; round < 3; round++) {
      floors.push(await timed(() => plainInsert(join(folder, `plain${round}.db`), items)))
      replacements.push(await timed(() => storeItems(writer.replaceCatalog(providerId), items)))
      // Awaited outside the timing, so that this wait counts neither for this replacement nor for
      // the next floor.
      await writer.settled()
    }
    // Takes the fastest round of each, as the one least disturbed by other load. The two may come
    // from different rounds.
    return { ms: Math.min(...replacements), floorMs: Math.min(...floors), note: 'goal: 1.5 ×' }
  },
}

const reads: Measurement[] = [
  {
    name: 'data: page of a group',
    async measure() {
      const { data, providerId } = await filledStore()
      const request = { providerId, type: 'movie', group: 'ES | Grupo movie 40', limit: 120 } as const
      return { ms: await median(() => data.findStreamsPage(request)), note: 'goal: 5 ms' }
    },
  },
  {
    name: 'data: group names',
    async measure() {
      const { data, providerId } = await filledStore()
      return { ms: await median(() => data.getDistinctCategories(providerId, 'movie')), note: 'goal: 20 ms' }
    },
  },
  {
    name: 'data: name search among 200,000 films',
    async measure() {
      const { data, providerId } = await filledStore()
      return {
        ms: await median(() =>
          data.searchItems({ providerId, kinds: ['movie'], phrase: 'marten go', limit: 80 }),
        ),
        note: 'goal: 100 ms',
      }
    },
  },
  {
    name: 'data: sixty titles in one call',
    async measure() {
      const { database, providerId, items } = await filledStore()
      const films = items.filter(item => item.type === 'movie')
      // Spreads the sixty over the whole list: films 0, 3001, 6002 and so on up to 177,059, which
      // is within the 200,000.
      const titles = Array.from({ length: 60 }, (_, i) => titleOfItem(films[i * 3001]!))
      // Reads `database.data` at each call, because reopening the database below replaces it.
      const find = () => database.data.findTitles({ providerId, type: 'movie', titles })
      // This call isn't timed. It comes before the reopening, so that `first` shows the cost of a
      // fresh start and not that of titles never looked up before.
      await find()
      await database.close()
      await database.init()
      const first = await timed(find)
      return { ms: await median(find), note: `goal: 10 ms; ${first.toFixed()} ms after a start, goal: 50 ms` }
    },
  },
]

/**
 * Measures paging through a list right after its import, while another thread still computes the keys by which the
 * list's titles are found.
 */
const besideTitleKeys: Measurement = {
  name: 'data: page while new titles get their keys',
  async measure() {
    const { data, writer, items, providerId } = await filledStore()
    await storeItems(writer.replaceCatalog(providerId), items)
    await writer.settled()
    const startedAt = performance.now()
    let seconds: string | undefined
    const titles = [{ names: ['Lamo'] }]
    // Not awaited here, so that the loop below can time pages while the search is pending.
    const found = data.findTitles({ providerId, type: 'movie', titles }).then(() => {
      seconds = ((performance.now() - startedAt) / 1000).toFixed(1)
    })
    const pages: number[] = []
    // `seconds` is also the signal to stop. It is text, so even "0.0" ends the loop, and as it is
    // still unset at the first check, at least one page is timed.
    while (!seconds) {
      pages.push(await timed(() => data.findStreamsPage({ providerId, type: 'movie', limit: 120 })))
      await new Promise(resolve => setTimeout(resolve, 10))
    }
    await found
    pages.sort((a, b) => a - b)
    const worst = pages.at(-1)!.toFixed()
    return { ms: pages[pages.length >> 1]!, note: `goal: 5 ms; at most ${worst} ms, for ${seconds} s` }
  },
}

/** Measures saving the progress of a film and paging through the catalog, while another thread keeps writing lists. */
const besideAnImport: Measurement = {
  name: 'data: save and page beside an import, worst of 200',
  async measure() {
    const { data, database, providerId } = await filledStore()
    const options = database.storeOptions
    const writing = new Worker(fileURLToPath(import.meta.url), { workerData: { options, providerId } })
    // The worker sends its message once it has built its items, so the timing doesn't begin while
    // it is still inventing titles.
    await once(writing, 'message')
    const all: number[] = []
    for (let position = 1; position <= 200; position++) {
      const progress = {
        providerId,
        streamId: 'film',
        type: 'movie',
        name: 'Film',
        position,
        duration: 9000,
      } as const
      // Starts the save without waiting, so that the page is read while it is pending. The second
      // figure is only the wait that remains: a save of 8 ms beside a page of 5 ms adds 5 and 3.
      const saved = data.saveWatchProgress(progress)
      all.push(await timed(() => data.findStreamsPage({ providerId, type: 'movie', limit: 120 })))
      all.push(await timed(() => saved))
      await new Promise(resolve => setTimeout(resolve, 10))
    }
    await writing.terminate()
    all.sort((a, b) => a - b)
    // Two figures in each of 200 rounds make 400, so entry 200 is the middle one and the last is
    // the worst.
    return { ms: all.at(-1)!, note: `half of them within ${all[200]!.toFixed(1)} ms` }
  },
}

export const measurements = [replaceList, ...reads, besideTitleKeys, besideAnImport]

if (!isMainThread) {
  const { options, providerId } = workerData
  const writer = new CatalogWriter(options)
  const items = largeCatalog()
  parentPort!.postMessage('begins')
  // Has no end of its own: `terminate` stops it, possibly in the middle of a list.
  for (;;) await storeItems(writer.replaceCatalog(providerId), items)
}

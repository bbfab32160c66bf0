import { SearchService } from '../src/device/search/SearchService'
import { fillStore } from './filledStore'
import { type Measurement, timed } from './measurement'

/** Nobody has a model here, so the program's own related words are looked for. */
const search: Measurement = {
  name: 'search: a new phrase in 300,000 items, no model',
  async measure() {
    const { data, folder } = await fillStore()
    const parts = {
      folder,
      data: () => data,
      aiKeys: { onChange() {}, setResting() {}, getActiveGeminiKey: async () => undefined },
      cloud: { call: async () => ({}), currentUser: null },
    }
    const service = new SearchService(parts as never)
    const times: number[] = []
    // The names are read after each start and import, before anybody searches.
    const reading = await timed(() => service.searchCatalogWithAi({ query: 'umbral' }))
    // Frequent words, rare ones, and words that nothing is called.
    for (const phrase of [
      'lamo',
      'quiero ver deportes y noticias',
      'ríten sagó',
      'una de terror para niños',
    ]) {
      times.push(await timed(() => service.searchCatalogWithAi({ query: phrase })))
    }
    const each = times.map(ms => ms.toFixed()).join(', ')
    return { ms: Math.max(...times), note: `goal: 60 ms; ${each} ms; names read in ${reading.toFixed()} ms` }
  },
}

export const measurements = [search]

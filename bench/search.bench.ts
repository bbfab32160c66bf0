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
      aiKeys: { onChange() {}, getActiveGeminiKey: async () => undefined },
      cloud: { call: async () => ({}), currentUser: null },
    }
    const service = new SearchService(parts as never)
    const times: number[] = []
    // Frequent words, rare ones, and words that nothing is called.
    for (const phrase of [
      'lamo',
      'quiero ver deportes y noticias',
      'ríten sagó',
      'una de terror para niños',
    ]) {
      times.push(await timed(() => service.searchCatalogWithAi({ query: phrase })))
    }
    return { ms: Math.max(...times), note: `goal: 500 ms; ${times.map(ms => ms.toFixed()).join(', ')} ms` }
  },
}

export const measurements = [search]

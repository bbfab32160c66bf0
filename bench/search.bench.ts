import { SearchService } from '../src/device/search/SearchService'
import { fillStore } from './filledStore'
import { type Measurement, timed } from './measurement'

/** Without an AI model, the search uses the player's own related words. */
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
    // Measured separately, because the first search after a start or import also reads all names.
    const reading = await timed(() => service.searchCatalogWithAi({ query: 'umbral' }))
    // Frequent words, rare words, and words that match no name.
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

import { onTestFinished } from 'vitest'
import { startWorld } from '../../../test/world'
import { newStreamItem, type StreamExtras, type StreamItem } from '../../core/catalog'
import { ManualClock } from '../../core/clock'
import { memoryPreferences } from '../../core/preferences'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { DiscoveryService } from './DiscoveryService'

/** Starts the discovery service with the test world's metadata service. */
export async function startDiscovery({ locale = 'es-ES', hasKey = true } = {}) {
  const world = await startWorld()
  const folder = temporaryFolder()
  const preferences = memoryPreferences()
  const clock = new ManualClock('2026-03-14T20:30:00')
  const rows = new Map<number, StreamExtras>()
  const { apiBase, imageBase, key } = world.metadata
  const start = (deviceLocale = locale) =>
    new DiscoveryService({
      settings: { apiBase, imageBase, key: hasKey ? key : undefined },
      deviceLocale,
      preferences,
      folder,
      followEpisodes: async () => {},
      mergeStreamExtras: async (id, extras) => void rows.set(id, extras),
      clock,
    })
  const discovery = start()
  onTestFinished(async () => {
    await discovery.stop()
    await world.close()
  })
  return {
    world,
    discovery,
    clock,
    preferences,
    /** Extra fields written to the rows of items. */
    rows,
    /**
     * Starts another service with the same stored data. If it needs the title matches of the first one, stop the first
     * one beforehand: matches are written with a delay.
     */
    startAgain: start,
    /** Addresses requested since the last call, without the key. */
    asked() {
      const addresses = world.requests.splice(0).map(({ address }) => address)
      return addresses.map(address => address.replace(/^\/metadata\/3/, '').replace(`api_key=${key}`, 'KEY'))
    },
  }
}

export const titleItem = (name: string, fields: Partial<StreamItem> = {}): StreamItem =>
  newStreamItem({
    id: 7,
    type: 'movie',
    name,
    url: `http://a/movie/${name}.mp4`,
    categoryName: '',
    ...fields,
  })

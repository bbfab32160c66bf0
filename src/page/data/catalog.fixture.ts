import { observable } from 'mobx'
import { onTestFinished } from 'vitest'
import { type NewStreamItem, newProvider, newStreamItem, type StreamType } from '../../core/catalog'
import { memoryPreferences, type PreferenceValue } from '../../core/preferences'
import { CatalogWriter } from '../../device/data/catalogWriter'
import { DataService } from '../../device/data/dataService'
import { openTestStore } from '../../device/data/store.fixture'
import { storeItems } from '../../device/data/storeItems.fixture'
import { ParentalPin } from '../../device/platform/parentalPin'
import { CatalogState } from './CatalogState'

/** The catalog state on a real database with one provider and no items. */
export async function openCatalog({
  isTvDevice = true,
  stored = {} as Record<string, PreferenceValue>,
} = {}) {
  const store = await openTestStore({ isTvDevice })
  const data = new DataService(store.connection, store.secrets, store.storeOptions.documents)
  const writer = new CatalogWriter(store.storeOptions)
  onTestFinished(() => writer.close())
  const preferences = memoryPreferences(stored)
  const services = {
    data,
    preferences,
    parentalPin: new ParentalPin(store.secrets),
    guide: { configureXmltvEpgUrl() {} },
    locale: { preferred: 'es' },
    isTvDevice,
  }
  const open = () => {
    const catalog = new CatalogState(services)
    onTestFinished(() => catalog[Symbol.dispose]())
    return catalog
  }
  return {
    ...store,
    data,
    preferences,
    imports: observable({ catalogRevision: 0 }),
    catalog: open(),
    /** Opens the catalog again, as after a restart. */
    restart: open,
    addProvider: (name: string) => data.saveProvider(newProvider({ isM3u: false, name })),
    /** Replaces all items of one kind. */
    store: (providerId: number, type: StreamType, items: Partial<NewStreamItem>[]) =>
      storeItems(
        writer.replaceKind(providerId, type),
        items.map(item => streamItem(type, item)),
      ),
  }
}

function streamItem(type: StreamType, item: Partial<NewStreamItem>) {
  const name = item.name ?? 'Untitled'
  const url = `http://tv.example/${type}/${encodeURIComponent(name)}`
  return newStreamItem({ name, url, categoryName: 'Varios', type, ...item })
}

export const numbered = (name: string, count: number, fields: Partial<NewStreamItem> = {}) =>
  Array.from({ length: count }, (_, index) => ({ name: `${name} ${index + 1}`, ...fields }))

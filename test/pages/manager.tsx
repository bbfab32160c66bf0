/*
 * Runs the playlist manager and the edit dialog on lists kept in memory, so that a test decides
 * how each import ends. `newObjects` fills a `Store` with examples and puts a `ProvidersState` in
 * front of it, from which the catalog takes its lists. Activating or deleting a list therefore
 * changes the store first and then calls `reload`.
 */
import { activeProvider, type IptvProvider, newProvider } from '../../src/core/catalog'
import { ProvidersState } from '../../src/page/data/ProvidersState'
import { ActiveListButton } from '../../src/page/sources/ActiveListButton'
import { ImportStatus } from '../../src/page/sources/imports/ImportStatus'
import { PlaylistManagerScreen } from '../../src/page/sources/manager/PlaylistManagerScreen'
import { openProviderEditDialog } from '../../src/page/sources/manager/ProviderEditDialog'
import { isSourceComplete } from '../../src/page/sources/manager/providerFields'
import { SetupGateState } from '../../src/page/sources/SetupGateState'
import { FocusTarget } from '../../src/page/ui/focus'
import type { AppObjects } from '../../src/page/window/AppObjects'
import { log } from './log'

const day = 24 * 60 * 60 * 1000

/** Stores the user's lists in memory instead of on the device. */
class Store {
  /**
   * `put` appends in place, but it runs only while the examples are added. The later changes build
   * a new array, so one returned earlier keeps its contents.
   */
  private lists: IptvProvider[] = []

  put(name: string, given: Partial<IptvProvider> = {}) {
    // `given` comes last so that it can override the defaults, as the third example does with
    // `isM3u: false`.
    const provider = {
      ...newProvider({ isM3u: true, name, m3uUrl: `http://${name}.example/a.m3u` }),
      ...given,
    }
    // Ids count from 1 and are unique as long as nothing is removed before the last `put`.
    this.lists.push({ ...provider, id: this.lists.length + 1 })
  }

  getAllProviders = async () => this.lists
  getProviderById = async (id: number) => this.lists.find(list => list.id === id) ?? null
  /**
   * Merges the changes into the list with this id. An unknown id changes nothing and gives null.
   */
  updateProvider = async (id: number, changes: Partial<IptvProvider>) => {
    this.lists = this.lists.map(list => (list.id === id ? { ...list, ...changes } : list))
    return this.getProviderById(id)
  }
  remove = async ({ id }: { id: number }) => {
    this.lists = this.lists.filter(list => list.id !== id)
  }
  activate = async ({ id }: { id: number }) => {
    // Also clears the flag on the other lists, so that at most one is active.
    this.lists = this.lists.map(list => ({ ...list, isActive: list.id === id }))
  }
}

/** The app's objects with the user's lists in memory. Imports end when the test calls `endImport`. */
function newObjects() {
  const store = new Store()
  // `lists` in the address limits the examples: 0 starts without any, and numbers above 3 still
  // give three.
  const lists = Number(new URLSearchParams(location.search).get('lists') ?? 3)
  // The order matters: the active list comes first, so it is there from `lists=1` on, while the
  // one from an account needs all three. The two edit buttons below rely on finding theirs.
  const examples: [string, Partial<IptvProvider>][] = [
    ['Casa de Vera', { isActive: true, channelCount: 5623, legalAcceptedVersion: 3 }],
    ['Lista del pueblo', { channelCount: 812, lastUpdated: Date.now() - 3 * day }],
    [
      'Un nombre que no cabe en una sola línea de la lista de listas',
      { lastUpdated: Date.now() - 8 * day, isM3u: false },
    ],
  ]
  for (const [name, given] of examples.slice(0, lists)) store.put(name, given)

  const providers = new ProvidersState(store)
  void providers.reload()
  const imports = new ImportStatus()
  // Resolves the import that started last. Before the first import it is undefined, and calling
  // `endImport` does nothing.
  let endImport: ((imported: boolean) => void) | undefined
  const startImport = async (provider: IptvProvider) => {
    log(`import of ${provider.name}`)
    imports.update({ isImporting: true, message: 'Descargando…', progress: 0.2 })
    // The import stays at 20% here until the test calls `endImport` with true or false.
    const imported = await new Promise<boolean>(resolve => (endImport = resolve))
    // The list is activated and reloaded before the status says that the import is over, so
    // whoever reacts to that finds the new active list. A failed import activates nothing.
    if (imported) await store.activate(provider)
    await providers.reload()
    // Spreading false adds no field, so `error` is part of the update only after a failure.
    imports.update({ isImporting: false, ...(!imported && { error: 'El servidor no responde.' }) })
    return imported
  }
  // The active list has already been imported, so it is shown immediately.
  const showList = async (provider: IptvProvider) => provider.isActive || startImport(provider)
  Object.assign(window, { endImport: (imported: boolean) => endImport?.(imported) })
  const catalog = {
    // A getter, so that each access sees the lists of the latest `reload`; a plain property would
    // keep those from before the first one had finished.
    get providers() {
      return providers.providers
    },
    preferences: { autoPasteProviderFieldsEnabled: true },
    listsChanged: async () => {
      await providers.reload()
      return true
    },
    deleteProviderAndSync: async (provider: IptvProvider) => {
      await store.remove(provider)
      await providers.reload()
    },
  }
  // Only some of the app's objects exist here, and the cast hides this from the type checker. A
  // screen that starts to use another one finds it undefined at run time.
  return {
    device: { data: store, platform: { readClipboard: async () => '' } },
    catalog,
    imports: Object.assign(imports, { startImport, showList, importNewProvider: startImport }),
    setupGate: new SetupGateState(async () => true),
  } as unknown as AppObjects
}

/**
 * Created once when the module loads, so the pages and the buttons below work on the same lists.
 */
export const objects = newObjects()

const edit = async (provider: IptvProvider) => {
  // The callback logs the fields and answers whether they are complete. It doesn't write them to
  // the store, so the lists stay as they were.
  const saved = await openProviderEditDialog(provider, async fields => {
    log(JSON.stringify(fields))
    return isSourceComplete(fields)
  })
  log(saved ? 'saved' : 'left')
}

/** The playlist manager as shown at start-up, when there is no page to return to. */
export const Manager = () => <PlaylistManagerScreen />

/**
 * The button with which other screens open the user's lists, and two that open the dialog for editing the active list
 * and one from an account.
 */
export const WaysToLists = () => (
  <div style={{ display: 'flex', gap: 20, padding: 20 }}>
    <ActiveListButton />
    <FocusTarget label="edit" onSelect={() => edit(activeProvider(objects.catalog.providers)!)}>
      Editar
    </FocusTarget>
    <FocusTarget
      label="edit_account"
      onSelect={() => edit(objects.catalog.providers.find(({ isM3u }) => !isM3u)!)}
    >
      Editar cuenta
    </FocusTarget>
  </div>
)

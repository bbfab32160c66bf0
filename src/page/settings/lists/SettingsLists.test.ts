import { expect, test } from 'vitest'
import { type IptvProvider, newProvider } from '../../../core/catalog'
import type { ProviderFields } from '../../sources/manager/providerFields'
import { type ListsServices, SettingsLists } from './SettingsLists'

const list = (changes: Partial<IptvProvider> = {}): IptvProvider => ({
  ...newProvider({ isM3u: true, name: 'Pueblo', m3uUrl: 'http://tv.example/list.m3u' }),
  id: 7,
  ...changes,
})

interface Situation {
  stored?: number
  imported?: number
  importError?: string
  deletionError?: Error
  /** What the user enters in the form. */
  edits?: Partial<ProviderFields>
}

/** The lists of a user who confirms everything, with a log of what happened. */
function openLists({ stored = 0, imported = 5, importError, deletionError, edits }: Situation = {}) {
  const log: string[] = []
  const covers: Promise<unknown>[] = []
  let record = list()
  const services: ListsServices = {
    catalog: {
      listsChanged: async () => true,
      async deleteProviderAndSync() {
        if (deletionError) throw deletionError
        log.push('deleted')
      },
    },
    imports: {
      async showList({ name }) {
        log.push(`${name} shown`)
        return importError === undefined
      },
      async startImport({ name }) {
        log.push(`import of ${name}`)
        return importError === undefined
      },
      error: importError,
      totalCount: imported,
    },
    data: {
      getProviderById: async () => record,
      updateProvider: async (_id, changes) => (record = { ...record, ...changes }),
      countStreamsByType: async () => ({ live: stored, movie: 0, series: 0 }),
    },
    sources: { fetchXtreamExpiry: async () => null },
    screen: {
      tell: text => void log.push(text),
      confirmDelete: async () => true,
      async edit(provider, save) {
        const { name, isM3u, m3uUrl } = provider
        const fields = { name, isM3u, m3uUrl: m3uUrl ?? '', server: '', user: '', password: '', ...edits }
        return save(fields)
      },
      cover: work => void covers.push(work),
    },
  }
  const lists = new SettingsLists(services)
  const leave = lists.show()
  return {
    lists,
    log,
    leave,
    covers,
    imports: services.imports,
    use: (provider: IptvProvider) => (record = provider),
  }
}

test.each<[string, Partial<IptvProvider>, Situation, string[]]>([
  ['that can be shown', {}, {}, ['Pueblo shown', 'Lista activa: Pueblo']],
  [
    'that fails',
    {},
    { importError: 'http://h/get.php?username=ana&password=secret no responde' },
    ['Pueblo shown', 'No se pudo activar "Pueblo": http://h/get.php?username=***&password=*** no responde'],
  ],
])('a list %s is chosen', async (_which, changes, situation, told) => {
  const { lists, log } = openLists(situation)
  await lists.activateListAction(list(changes))
  expect(log).toEqual(told)
  expect(lists.work).toBeUndefined()
})

test('shows the active list again while another one loads, and reports only that', async () => {
  const { lists, log, imports } = openLists()
  let arrive = (_: boolean) => {}
  imports.showList = ({ name }) => {
    log.push(`${name} shown`)
    return name === 'Costa' ? new Promise(resolve => (arrive = resolve)) : Promise.resolve(true)
  }
  const other = lists.activateListAction(list({ id: 8, name: 'Costa' }))
  await lists.activateListAction(list({ isActive: true }))
  arrive(true)
  await other
  expect(log).toEqual(['Costa shown', 'Pueblo shown', 'Lista activa: Pueblo'])
})

test.each<[Situation, string]>([
  [{ imported: 5 }, 'Lista recargada: Pueblo'],
  [{ imported: 0, stored: 3 }, 'Lista recargada: Pueblo'],
  [{ imported: 0 }, 'Recarga finalizada sin canales: Pueblo'],
  [{ importError: 'Sin red.' }, 'No se pudo recargar "Pueblo": Sin red.'],
])('a reload with %o reports "%s"', async (situation, told) => {
  const { lists, log } = openLists(situation)
  await Promise.all([lists.reloadListAction(list()), lists.reloadListAction(list())])
  expect(log).toEqual(['import of Pueblo', told])
})

test('reloads an edited list if it is active, and saves nothing if a field is missing', async () => {
  const edited = openLists({ edits: { name: ' Costa ' } })
  await edited.lists.editListAction(list())
  edited.use(list({ isActive: true }))
  await edited.lists.editListAction(list({ isActive: true }))
  expect(edited.log).toEqual(['Lista M3U actualizada', 'import of Costa', 'Lista recargada: Costa'])

  const incomplete = openLists({ edits: { m3uUrl: ' ' } })
  await incomplete.lists.editListAction(list())
  expect(incomplete.log).toEqual([])
})

test.each([
  [undefined, 'Lista M3U eliminada'],
  [new Error('El disco está lleno.'), 'No se pudo eliminar la lista: El disco está lleno.'],
])('a deletion that ends with %s', async (deletionError, told) => {
  const { lists, log } = openLists(deletionError && { deletionError })
  await lists.deleteListAction(list())
  expect(log.at(-1)).toMatch(told)
})

test('reports nothing after the user has left, and removes the cover when the work ends', async () => {
  const { lists, log, leave, covers } = openLists()
  const reload = lists.reloadListAction(list())
  leave()
  await reload
  await Promise.all(covers)
  expect(log).toEqual(['import of Pueblo'])
  expect(lists.work).toBeUndefined()
})

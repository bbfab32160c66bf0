import { expect, test, vi } from 'vitest'
import { type IptvProvider, newProvider } from '../../../core/catalog'
import { openCatalog } from '../../data/catalog.fixture'
import { SetupGateState } from '../SetupGateState'
import { PlaylistManager } from './PlaylistManager'
import type { ReceiveList } from './receiveList'

/** The manager with a real store. The test decides how imports end, and every question is answered "yes". */
async function openManager({
  tvLayout = false,
  stored = [] as Partial<IptvProvider>[],
  receiveList = undefined as ReceiveList | undefined,
} = {}) {
  const { data, catalog } = await openCatalog()
  // Removes any lists that the fixture brings along, so that the manager sees only those in
  // `stored`.
  for (const { id } of await data.getAllProviders()) await data.deleteProviderWithStreams(id)
  for (const provider of stored) {
    // The test's own fields come last and win: `{ name: 'A' }` replaces "Lista" and keeps the
    // other defaults.
    await data.saveProvider({ ...newProvider({ isM3u: true, name: 'Lista' }), ...provider })
  }
  await catalog.listsChanged()
  const messages: string[] = []
  // While `error` is undefined, the three import functions resolve to true. Setting it makes later
  // imports fail, and the same text is what the manager then tells the user.
  const imports = {
    error: undefined as string | undefined,
    isImporting: false,
    resetImportState: vi.fn(),
    showList: vi.fn(async (_: IptvProvider) => imports.error === undefined),
    startImport: vi.fn(async (_: IptvProvider) => imports.error === undefined),
    importNewProvider: vi.fn(async (_: IptvProvider) => imports.error === undefined),
  }
  const screen = {
    tvLayout,
    // Keeps only the text; the options for errors and duration are not recorded.
    tell: (text: string) => void messages.push(text),
    confirmDelete: vi.fn(async () => true),
    acceptNotice: vi.fn(async () => true),
    confirmExploring: vi.fn(async () => true),
    focus: vi.fn(),
    leaveFields: vi.fn(),
    close: vi.fn(),
  }
  const clipboard = { text: '' }
  const setupGate = new SetupGateState(async () => false)
  const manager = new PlaylistManager({
    data,
    catalog,
    imports,
    setupGate,
    // Reads the object at each call, so a test can "copy" something new by assigning
    // `clipboard.text`.
    readClipboard: async () => clipboard.text,
    findReceiveList: async () => receiveList,
    screen,
  })
  // `show` returns only the function for leaving, not a promise, so the next line polls `loading`.
  // The manager sets it in the same synchronous run that picks the page and the focus, so both can
  // be checked afterwards.
  const leave = manager.show()
  await vi.waitFor(() => expect(manager.loading).toBe(false))
  return { manager, data, catalog, imports, screen, setupGate, clipboard, messages, leave }
}

/**
 * Typed with surrounding spaces. As `accountStored` shows, name, server and user lose them, while
 * the password keeps its own.
 */
const account = {
  name: ' Casa ',
  isM3u: false,
  server: ' http://tv.example ',
  user: ' eva ',
  password: ' 1 ',
}
const accountStored = {
  name: 'Casa',
  isM3u: false,
  m3uUrl: null,
  xtreamBaseUrl: 'http://tv.example',
  xtreamUser: 'eva',
  xtreamPassword: ' 1 ',
}

test('on a phone without lists, the form is shown immediately and asks for the commitment', async () => {
  const { manager, data, imports, setupGate, screen, messages } = await openManager()
  expect([manager.formShown, manager.form.legalAccepted]).toEqual([true, false])
  // The first attempt stops at the missing password, the second at the commitment: the form
  // reports one problem at a time, incomplete fields before the commitment.
  manager.form.change({ ...account, password: '' })
  await manager.saveProviderForm()
  manager.form.change(account)
  await manager.saveProviderForm()
  expect(messages).toEqual([
    'Completa servidor, usuario y contraseña de Xtream para continuar.',
    'Acepta el compromiso para desbloquear la gestión de fuentes externas.',
  ])
  manager.form.accept()
  expect(manager.canSave).toBe(true)

  // An impatient second tap.
  await Promise.all([manager.saveProviderForm(), manager.saveProviderForm()])
  // The first call set `busyText` before it first waited, so the second one returned at the check
  // in `whileBusy` and stored nothing.
  const lists = await data.getAllProviders()
  expect(lists).toHaveLength(1)
  const added = { ...accountStored, isActive: true, legalAcceptedVersion: 3 }
  expect(await data.getProviderById(lists[0]!.id)).toMatchObject(added)
  expect(imports.importNewProvider).toHaveBeenCalledOnce()
  expect([setupGate.hasProvider, screen.close.mock.calls.length]).toEqual([true, 1])
})

test('a failed first import leaves the form as it was filled in', async () => {
  const { manager, data, imports, setupGate, messages } = await openManager()
  manager.form.change({ name: 'Casa', m3uUrl: 'http://tv.example/list.m3u' })
  manager.form.accept()
  // The two attempts fail at different points. First the store rejects the record, which reaches
  // the catch in `whileBusy`; then the record is stored but the import resolves to false, so the
  // message is `imports.error`.
  const full = Object.assign(new Error('database or disk is full'), { code: 'SQLITE_FULL' })
  vi.spyOn(data, 'saveProvider').mockRejectedValueOnce(full)
  await manager.saveProviderForm()
  imports.error = 'Credenciales incorrectas. Verifica usuario y contraseña.'
  await manager.saveProviderForm()
  expect(messages).toEqual([expect.stringMatching(/^El disco está lleno/), imports.error])
  // A failure clears `busyText`, whereas a completed setup leaves it in place.
  expect(manager).toMatchObject({ formShown: true, busy: false, canSave: true })
  expect(setupGate.hasProvider).toBe(false)
})

test('on the TV the ways to add a list come first, and the notice appears before the form', async () => {
  const { manager, screen } = await openManager({ tvLayout: true })
  expect([manager.formShown, screen.focus.mock.lastCall]).toEqual([false, ['lists']])
  // Declining the notice gives no form to open, so the lists page stays.
  screen.acceptNotice.mockResolvedValueOnce(false)
  await manager.openProviderForm()
  expect(manager.formShown).toBe(false)
  await manager.openProviderForm()
  // Agreeing to the notice counts as the commitment, so this form starts with it accepted.
  expect([manager.formShown, manager.form.legalAccepted]).toEqual([true, true])
})

test('an edited list keeps no data of its previous kind, and only the active one is imported', async () => {
  const stored = [
    { name: 'A', isActive: true, m3uUrl: 'http://a.example/x.m3u' },
    { name: 'B', legalAcceptedVersion: 3, m3uUrl: 'http://b.example/x.m3u' },
  ]
  const { manager, data, catalog, imports, messages } = await openManager({ stored })
  const [a, b] = manager.entries
  await manager.openProviderForm(b)
  manager.form.change(account)
  await manager.saveProviderForm()
  // B was stored with an M3U address. Saved as an account, its `m3uUrl` must be null.
  expect(await data.getProviderById(b!.id)).toMatchObject(accountStored)
  expect(catalog.providers.map(({ name }) => name)).toContain('Casa')
  // B isn't active, so saving it closes the form without an import.
  expect([manager.formShown, imports.startImport.mock.calls.length]).toEqual([false, 0])

  await manager.openProviderForm(a)
  expect(manager.form.legalAccepted).toBe(false)
  manager.form.change({ name: 'Z' })
  manager.form.accept()
  imports.error = 'La lista M3U no contiene canales válidos.'
  await manager.saveProviderForm()
  expect(imports.startImport).toHaveBeenCalledOnce()
  expect(messages).toEqual([imports.error])
  // The change is stored before the import starts, so the new name survives the failed import
  // while the form stays open for another attempt.
  expect(await data.getProviderById(a!.id)).toMatchObject({ name: 'Z', legalAcceptedVersion: 3 })
  expect(manager.formShown).toBe(true)
})

test('deleting the active list activates another one; deleting the last leaves nothing behind', async () => {
  const stored = [{ name: 'A', isActive: true, m3uUrl: 'http://a.example/x.m3u' }, { name: 'B' }]
  const { manager, catalog, messages } = await openManager({ stored })
  const [a] = manager.entries
  // Opening and closing the form leaves A's data in `manager.form`. The last expectation checks
  // that it doesn't reappear in the blank form shown once no list is left.
  await manager.openProviderForm(a)
  manager.closeProviderForm()
  await manager.confirmDeleteProvider(a!)
  expect(manager.entries).toMatchObject([{ name: 'B', isActive: true }])
  expect(catalog.activeProvider?.name).toBe('B')

  // A is already gone, so the lookup finds nothing and the manager reports its own error.
  await manager.confirmDeleteProvider(a!)
  expect(messages).toEqual(['No se pudo eliminar la lista: Lista no encontrada'])
  await manager.confirmDeleteProvider(manager.entries[0]!)
  expect(manager.formShown).toBe(true)
  expect(manager.form.fields).toMatchObject({ name: '', m3uUrl: '' })
})

test('explains why a list can’t be connected, without revealing its account', async () => {
  const { manager, imports, screen, messages } = await openManager({ stored: [{ name: 'A' }] })
  imports.error = 'No se puede conectar al servidor de la lista.'
  await manager.connectProvider(manager.entries[0]!)
  // This import rejects instead of resolving to false, with a password in the error text. The
  // manager must tell a text derived from the error, not the raw message.
  imports.showList.mockRejectedValueOnce(new Error('http://tv.example/get.php?password=secret'))
  await manager.connectProvider(manager.entries[0]!)
  expect(messages[0]).toBe(imports.error)
  expect(messages.join()).not.toContain('secret')
  // Neither failure may close the screen or leave the manager busy, or the third attempt below
  // would be ignored.
  expect([manager.busy, screen.close.mock.calls.length]).toEqual([false, 0])
  imports.error = undefined
  await manager.connectProvider(manager.entries[0]!)
  expect(screen.close).toHaveBeenCalledOnce()
})

test('shows no messages if the user leaves while a list is being connected', async () => {
  const { manager, imports, screen, messages, leave } = await openManager({ stored: [{ name: 'A' }] })
  // The `!` is needed because TypeScript can't tell that the promise's executor runs at once and
  // assigns this.
  let endImport!: (imported: boolean) => void
  imports.showList.mockReturnValueOnce(new Promise(resolve => (endImport = resolve)))
  const connecting = manager.connectProvider(manager.entries[0]!)
  // Leaving earlier would end the task at the check before `showList`, and the check after it
  // would go untested.
  await vi.waitFor(() => expect(imports.showList).toHaveBeenCalled())
  leave()
  imports.error = 'late'
  endImport(false)
  await connecting
  expect([messages, screen.close.mock.calls.length]).toEqual([[], 0])
})

test('copied text is pasted into the matching field, but only once', async () => {
  const { manager, clipboard, messages, catalog } = await openManager()
  const comeBackWith = async (text: string) => {
    clipboard.text = text
    await manager.autoPasteProviderFields()
  }
  manager.chooseKind(false)
  await comeBackWith(' http://tv.example ')
  // Equal to the last pasted text once trimmed, so it is ignored and "eva" still finds the user
  // field empty.
  await comeBackWith('http://tv.example')
  await comeBackWith('eva')
  expect(manager.form.fields).toMatchObject({ server: 'http://tv.example', user: 'eva', password: '' })
  // With the preference off, the password stays as it was and no third message appears.
  await catalog.updateUserPreferences({ autoPasteProviderFieldsEnabled: false })
  await comeBackWith('secret')
  expect(manager.form.fields.password).toBe('')
  expect(messages).toEqual(['Pegado automático en servidor', 'Pegado automático en usuario'])
})

test('offers to receive a list if a phone can reach the page, and closes when one has arrived', async () => {
  const list = newProvider({ isM3u: true, name: 'Casa' })
  // The first call yields nothing, as if no list had arrived, and later calls yield the list. The
  // cast is needed because the mock's type promises a list every time.
  const receiveList = vi.fn(async () => list).mockResolvedValueOnce(undefined as never)
  const { manager, screen } = await openManager({ tvLayout: true, receiveList })
  expect([manager.canReceive, screen.focus.mock.lastCall]).toEqual([true, ['receive']])
  await manager.openReceiveFromPhone()
  expect(screen.close).not.toHaveBeenCalled()
  await manager.openReceiveFromPhone()
  expect(screen.close).toHaveBeenCalledOnce()
})

/*
 * Plays the phone and the importer by hand to check what a reception shows and whom it tells.
 * `openReception` builds one that is already on screen, with fakes that record each outcome. A
 * test then sends code states through `tell`, settles the import with `endImport`, and reads the
 * stage, the error and the order of the outcomes.
 */
import { expect, test, vi } from 'vitest'
import { type IptvProvider, newProvider } from '../../../core/catalog'
import type { CodeState } from '../../../device/api'
import { ListReception } from './ListReception'

const list = newProvider({ isM3u: true, name: 'Casa' })

function openReception() {
  let tell!: (state: CodeState<IptvProvider>) => void
  let endImport!: (imported: boolean) => void
  const codeEnded = vi.fn()
  // Collects the opened gate, error messages and received lists in one array, so that a comparison
  // also checks their order.
  const done: unknown[] = []
  const imports = {
    error: undefined as string | undefined,
    importNewProvider: vi.fn(() => new Promise<boolean>(resolve => (endImport = resolve))),
  }
  const reception = new ListReception({
    handOvers: {
      async receiveList(listener) {
        tell = listener
        return { [Symbol.dispose]: codeEnded }
      },
    },
    imports,
    setupGate: { completeFirstListSetup: () => void done.push('gate') },
    tellError: text => void done.push(text),
    onProviderReceived: provider => void done.push(provider),
  })
  const leave = reception.show()
  return {
    reception,
    imports,
    done,
    leave,
    codeEnded,
    // Reads the variable at each call, so that a state goes to the listener registered last.
    tell: (state: CodeState<IptvProvider>) => tell(state),
    async endImport(imported: boolean) {
      endImport(imported)
      // A timer runs after all pending promise callbacks, so the reception has dealt with the
      // result before the test goes on.
      await new Promise(resolve => setTimeout(resolve))
    },
  }
}

test('imports a list that arrives, and tells the page', async () => {
  const { reception, tell, endImport, done } = openReception()
  const stages = [reception.stage]
  tell({ phase: 'waiting', code: 'ABC234', secondsLeft: 600 })
  stages.push(reception.stage)
  tell({ phase: 'arriving' })
  stages.push(reception.stage)
  tell({ phase: 'received', received: list })
  expect([...stages, reception.stage]).toEqual(['waiting', 'waiting', 'importing', 'importing'])
  await endImport(true)
  expect(done).toEqual(['gate', list])
})

test.each([
  [true, undefined, ['gate']],
  [false, 'No se encontró el servidor.', ['No se encontró el servidor.']],
])(
  'imports a list even if the user leaves while it arrives, or says why not (%s)',
  async (imported, error, expected) => {
    const { tell, leave, endImport, done, imports, codeEnded } = openReception()
    tell({ phase: 'arriving' })
    leave()
    // `receiveList` answers with a promise, so the code may be released only some time after
    // `leave()` returns.
    await vi.waitFor(() => expect(codeEnded).toHaveBeenCalledOnce())
    tell({ phase: 'received', received: list })
    expect(imports.importNewProvider).toHaveBeenCalledWith(list)
    // Setting the error this late is enough, because the reception reads it only after the import
    // has answered.
    imports.error = error
    await endImport(imported)
    expect(done).toEqual(expected)
  },
)

test.each<[CodeState<IptvProvider>, string]>([
  [{ phase: 'failed', step: 'user', reason: '' }, 'Usuario no autenticado. Reinicia la app.'],
  [{ phase: 'failed', step: 'code', reason: 'x' }, 'Error al crear sesión: x'],
  [{ phase: 'failed', step: 'keeping', reason: 'x' }, 'Error al guardar la lista: x'],
])('%o reads "%s"', (state, text) => {
  const { reception, tell } = openReception()
  tell(state)
  expect(reception).toMatchObject({ stage: 'error', error: text })
})

test('a failed import leaves the page open with its reason', async () => {
  const { reception, tell, endImport, imports, done } = openReception()
  tell({ phase: 'received', received: list })
  // The reason is what sets this apart from a stopped import, which also answers false but leaves
  // the error undefined.
  imports.error = 'No se encontró el servidor.'
  await endImport(false)
  expect(reception).toMatchObject({ stage: 'error', error: 'No se encontró el servidor.' })
  expect(done).toEqual([])
})

test('stopping the import shows no error, and another list can arrive', async () => {
  const { reception, tell, endImport, done } = openReception()
  tell({ phase: 'received', received: list })
  await endImport(false)
  expect([reception.stage, reception.error, done]).toEqual(['waiting', undefined, []])
})

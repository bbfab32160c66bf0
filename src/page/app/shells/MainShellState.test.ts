import { observable, runInAction } from 'mobx'
import { expect, test } from 'vitest'
import { ManualClock } from '../../../core/clock'
import { memoryPreferences } from '../../../core/preferences'
import { discover, type MainShellServices, MainShellState } from './MainShellState'

function openShell({
  stored,
  isSyncing = true,
  hasList = true,
}: {
  stored?: number
  isSyncing?: boolean
  hasList?: boolean
}) {
  const clock = new ManualClock()
  const saved: object[] = []
  const catalog = observable({
    isSyncing,
    activeProvider: hasList ? { id: 1 } : undefined,
    overview: { isLoaded: false },
    updateUserPreferences: async (change: object) => void saved.push(change),
  })
  const preferences = memoryPreferences(stored === undefined ? {} : { main_shell_last_tab_index: stored })
  const services = { catalog, preferences, imports: {} } as unknown as MainShellServices
  return { clock, saved, catalog, preferences, shell: new MainShellState(services, {}, clock) }
}

test.each([
  [4, 4],
  [6, 0],
  [-1, 0],
  [undefined, 0],
])('with %s stored as the last section, opens section %i', (stored, opened) => {
  const { shell } = openShell({ stored })
  expect([shell.currentIndex, [...shell.visitedSections]]).toEqual([opened, [opened]])
})

test('lets the user in after 12 s if the catalog never loads', async () => {
  const { shell, clock } = openShell({})
  void shell.start()
  await clock.advanceSettled(11_999)
  expect([shell.startupProgress, shell.ready]).toEqual([0, false])
  await clock.advanceSettled(100)
  expect([shell.startupProgress, shell.ready]).toEqual([1, true])
})

test('waits until the list is known, and not at all if it already is or there is none', async () => {
  const { shell, clock, catalog } = openShell({})
  void shell.start()
  runInAction(() => (catalog.isSyncing = false))
  await clock.advanceSettled(1_000)
  expect(shell.ready).toBe(false)
  runInAction(() => (catalog.overview.isLoaded = true))
  await clock.advanceSettled(100)
  expect(shell.ready).toBe(true)

  expect(openShell({ isSyncing: false, hasList: false }).shell.ready).toBe(true)
})

test('stores the section in the user’s record once, after a quick series of changes', async () => {
  const { shell, clock, saved, preferences } = openShell({})
  for (const index of [1, 2, 3, 3]) {
    shell.selectSection(index)
    clock.advance(300)
  }
  expect([saved, preferences.get('main_shell_last_tab_index')]).toEqual([[{ lastMainShellTabIndex: 3 }], 3])
})

test('enters the search again with each request', () => {
  const { shell } = openShell({})
  const entries = () => [shell.currentIndex, shell.entryOf(discover), shell.entryOf(0)]
  shell.selectSection(discover)
  expect(entries()).toEqual([discover, 0, 0])
  shell.selectSection(0)
  shell.openSearch()
  expect(entries()).toEqual([discover, 1, 0])
  shell.openSection('search')
  expect(entries()).toEqual([discover, 2, 0])
})

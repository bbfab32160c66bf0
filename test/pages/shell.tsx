/*
 * Mounts the app's shell with sections that do nothing but log, so that a test can observe how the
 * shell moves between them. The loop over the section lists replaces their screens when the module
 * loads, before `Shell` renders. `Shell` then hands `imports` and `catalog` to the app through
 * context, and the functions on `window` change those same objects from outside.
 */
import { observable, runInAction } from 'mobx'
import { useState } from 'react'
import { memoryPreferences, type PreferenceValue } from '../../src/core/preferences'
import { AppShell } from '../../src/page/app/shells/AppShell'
import { mainSections, type Section, tvSections } from '../../src/page/app/shells/sections'
import { ImportStatus } from '../../src/page/sources/imports/ImportStatus'
import { FocusTarget, useShellScope } from '../../src/page/ui/focus'
import { closeToFirstPage, openPage } from '../../src/page/ui/routes'
import { type AppObjects, AppObjectsContext } from '../../src/page/window/AppObjects'
import { useAppResumed } from '../../src/page/window/platform/appLifecycle'
import { openSection, type SectionId, useSectionVisits } from '../../src/page/window/SectionScope'
import { log } from './log'

/** A section that logs what happens to it. */
function TestSection({ name }: { name: string }) {
  const shell = useShellScope()
  useSectionVisits({
    onShownAgain: () => log(`${name} shown`),
    onHidden: () => log(`${name} hidden`),
    onEntered: () => log(`${name} entered`),
  })
  // React runs a state initializer when the component mounts, so a second "built" means that the
  // section was thrown away and created again, not just hidden.
  useState(() => log(`${name} built`))
  const box = { width: 160, height: 40, margin: 20, background: '#333' }
  return (
    <>
      <FocusTarget label={`${name}_a`} style={box} onSelect={() => log(`${name} chosen`)} />
      <FocusTarget label={`${name}_b`} style={box} onSelect={() => shell?.suppressNextBackPress()} />
    </>
  )
}

// The set keeps a section that is in both lists from being handled twice.
for (const section of new Set<Section>([...mainSections, ...tvSections])) {
  section.screen = async () => {
    // Simulates code that loads slowly.
    if (section.id === 'movies') await new Promise(resolve => setTimeout(resolve, 1000))
    return () => <TestSection name={section.id} />
  }
}

/**
 * `?section=2` stores the number 2 as the last tab. `?section=0` works too, because the string "0"
 * is truthy; without the parameter, the preferences start empty.
 */
const stored = new URLSearchParams(location.search).get('section')
const values: Record<string, PreferenceValue> = stored ? { main_shell_last_tab_index: Number(stored) } : {}
/**
 * The own property hides the class's `startImport`, while `update` stays that of the class.
 */
const imports = Object.assign(new ImportStatus(), {
  startImport: async ({ name }: { name: string }) => {
    log(`import of ${name}`)
    return true
  },
})
const provider = { id: 1, name: 'Casa' }
const catalog = observable({
  isSyncing: true,
  activeProvider: undefined as typeof provider | undefined,
  overview: { isLoaded: false },
  initialSyncDone: new Promise<void>(() => {}),
  updateUserPreferences: async (change: object) => log(JSON.stringify(change)),
})

Object.assign(window, {
  importState: (state: object) => imports.update(state),
  catalogState: (state: object) => runInAction(() => Object.assign(catalog, state)),
  openPageAbove: () => void openPage(() => <FocusTarget label="above" autofocus />),
  leaveFor(section: SectionId) {
    openSection(section)
    closeToFirstPage()
  },
})

/** The player's shell with a catalog and imports that the test controls. */
export const Shell = () => {
  // The initializer keeps one object across renders, so the context value doesn't change.
  const [objects] = useState(
    () => ({ imports, catalog, preferences: memoryPreferences(values), device: {} }) as unknown as AppObjects,
  )
  useAppResumed(() => log('the user is back'))
  return (
    <AppObjectsContext value={objects}>
      <AppShell />
    </AppObjectsContext>
  )
}

import { when } from 'mobx'
import { useEffect, useState } from 'react'
import type { Preferences } from '../../../core/preferences'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout, windowLayout } from '../../window/layout'
import { openSection } from '../../window/SectionScope'
import { MainShell } from './MainShell'
import { storedSection } from './MainShellState'
import { preloadSection } from './SectionPages'
import { mainSections, type ShellPlace, tvSections } from './sections'
import { TvShell } from './TvShell'
import { useCatalogRestore } from './useCatalogRestore'

/** The player itself, in the shell that fits the window. If the layout changes, the section is kept. */
export const AppShell = () => {
  const { tvLayout } = useDeviceLayout()
  const [place] = useState<ShellPlace>({})
  useCatalogRestore()
  useChannelsFirst(place)
  return tvLayout ? <TvShell place={place} /> : <MainShell place={place} />
}

/** Loads the code of the section that the shell will show first, before the shell is rendered. */
export function preloadFirstSection(preferences: Preferences) {
  const { tvLayout } = windowLayout.layout
  preloadSection(tvLayout ? tvSections[0]! : mainSections[storedSection(preferences)]!)
}

/**
 * Opens the channels instead of the home screen if the list has neither films nor series, because the home screen would
 * be empty. Only does so if a list was imported after the player started and before the shell appeared: usually the
 * user's first list.
 */
function useChannelsFirst(place: ShellPlace) {
  const { catalog, imports } = useAppObjects()
  const { overview } = catalog
  useEffect(() => {
    if (imports.catalogRevision === 0) return
    return when(
      () => overview.isUpToDate,
      () => {
        const count = (kind: 'live' | 'movies' | 'series') => overview.of(kind).count
        const hasTitles = count('movies') + count('series') > 0
        if ((place.section ?? 'home') === 'home' && !hasTitles && count('live') > 0) openSection('live')
      },
    )
  }, [overview, imports, place])
}

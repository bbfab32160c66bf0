import { reaction } from 'mobx'
import { useEffect } from 'react'
import type { ContentKind } from '../../core/catalogue'
import { useCatalog } from '../app/AppObjects'
import { allGroups, type CatalogSection, type SectionFilter } from './CatalogSection'

/**
 * The section behind a screen, kept on what the screen wants to see: it loads when the filter changes, when another
 * list is chosen, and when new items are stored.
 */
export function useCatalogSection(
  kind: ContentKind,
  { group = allGroups, search = '', favoritesOnly = false }: Partial<SectionFilter> = {},
): CatalogSection {
  const section = useCatalog().sections[kind]
  useEffect(() => {
    const filter = { group, search, favoritesOnly }
    return reaction(
      () => section.isShowing(filter),
      isShowing => {
        if (!isShowing) void section.applyFilter(filter)
      },
      { fireImmediately: true },
    )
  }, [section, group, search, favoritesOnly])
  return section
}

import { useEffect } from 'react'
import type { ContentKind } from '../../core/catalogue'
import { useCatalog } from '../window/AppObjects'
import { allGroups, type CatalogSection, type SectionFilter } from './CatalogSection'

/** The section behind a screen, kept on what the screen wants to see while it is there. */
export function useCatalogSection(
  kind: ContentKind,
  { group = allGroups, search = '', favoritesOnly = false }: Partial<SectionFilter> = {},
): CatalogSection {
  const section = useCatalog().sections[kind]
  useEffect(
    () => section.follow(() => ({ group, search, favoritesOnly })),
    [section, group, search, favoritesOnly],
  )
  return section
}

import type { ContentKind } from '../../../core/catalog'

/** Differences between the phone and tablet screens of channels, films and series. */
export interface CatalogTraits {
  title: string
  /** Label of the row that returns from a group to all groups. */
  allGroupsLabel: string
  searchHint: string
  searchTooltip: string
  groupSearchHint: string
  /** Prefix of the focus labels of favourite groups. */
  groupLabel: string
  /** Preference key of the tab that was open last. */
  lastTabKey: string
  /** Preference key for list or grid on tablets. */
  viewModeKey: string
  /** Preference key of the items that the user has removed from the recently watched ones. */
  hiddenRecentsKey: string
  /** Preference key of the favourite groups in older versions. */
  oldFavoriteGroupsKey?: string
  /** Maximum number of recently watched items to show. */
  recentItems: number
  /** Number of watch history records to read for the recently watched items. Each episode has its own record. */
  recentRecords: number
  /** True if finished items stay on the tab of recently watched items. */
  showsFinished: boolean
  /**
   * True if a search always covers everything. If false, a search in the favourites or recently watched items covers
   * only those.
   */
  searchesEverything: boolean
  /** True if a second tap on "FAVORITOS" returns to the groups. */
  favoritesToggle: boolean
  /** True if the tab of recently watched items stays open when another provider is chosen. */
  keepsRecentsOfOtherList: boolean
  /** True if the name of the current view, list or grid, is shown next to the button that switches between them. */
  namesViewMode: boolean
}

const library = {
  groupSearchHint: 'Buscar categoría…',
  recentItems: 20,
  showsFinished: false,
  searchesEverything: false,
  favoritesToggle: true,
  keepsRecentsOfOtherList: false,
  namesViewMode: true,
}

export const catalogTraits: Record<ContentKind, CatalogTraits> = {
  live: {
    title: 'TV',
    allGroupsLabel: 'TODOS',
    searchHint: 'Buscar canal…',
    searchTooltip: 'Buscar canal',
    groupSearchHint: 'Buscar grupo…',
    groupLabel: 'tv',
    lastTabKey: 'live_tv_last_nav',
    viewModeKey: 'live_tv_tablet_view_mode',
    hiddenRecentsKey: 'live_hidden_recent_items_v1',
    oldFavoriteGroupsKey: 'live_tv_favorite_groups',
    recentItems: 30,
    recentRecords: 800,
    showsFinished: true,
    searchesEverything: true,
    favoritesToggle: false,
    keepsRecentsOfOtherList: true,
    namesViewMode: false,
  },
  movies: {
    ...library,
    title: 'CINE',
    allGroupsLabel: 'TODAS LAS PELÍCULAS',
    searchHint: 'Buscar película...',
    searchTooltip: 'Buscar película',
    groupLabel: 'movie',
    lastTabKey: 'movies_last_nav',
    viewModeKey: 'movies_tablet_view_mode',
    hiddenRecentsKey: 'movies_hidden_recent_items_v1',
    recentRecords: 800,
  },
  series: {
    ...library,
    title: 'SERIES',
    allGroupsLabel: 'TODAS LAS SERIES',
    searchHint: 'Buscar serie...',
    searchTooltip: 'Buscar serie',
    groupLabel: 'series',
    lastTabKey: 'series_last_nav',
    viewModeKey: 'series_tablet_view_mode',
    hiddenRecentsKey: 'series_hidden_recent_items_v1',
    recentRecords: 1200,
  },
}

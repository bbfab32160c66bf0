import type { ContentKind } from '../../../core/catalog'

/** What differs between the phone and tablet screens of channels, films and series. */
export interface CatalogTraits {
  title: string
  /** Of the row that leads back from a group to everything. */
  allGroupsLabel: string
  searchHint: string
  searchTooltip: string
  groupSearchHint: string
  /** Begins the labels of the favourite groups' rows. */
  groupLabel: string
  /** Stored: the tab shown last, list or grid on tablets, what was taken out of the recently watched. */
  lastTabKey: string
  viewModeKey: string
  hiddenRecentsKey: string
  /** Where older versions kept the favourite groups. */
  oldFavoriteGroupsKey?: string
  /** How many recently watched items are shown, and how many records are read for them. */
  recentItems: number
  recentRecords: number
  /** Finished items stay among the recently watched. */
  showsFinished: boolean
  /** A search looks at everything, whatever tab is open; else it looks through what the tab shows. */
  searchesEverything: boolean
  /** A second tap on "FAVORITOS" leads back. */
  favoritesToggle: boolean
  /** Another list leaves the recently watched open. */
  keepsRecentsOfOtherList: boolean
  /** The name of the current form, list or grid, stands beside its switch. */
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

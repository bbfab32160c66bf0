/*
 * Chooses the texts and icon for an empty film or series list and leaves loading, failure and
 * layout to `NothingInSection`. That component calls back with whether the provider has any
 * titles, and `reasonOf` turns this, the tab, the group and the search into a heading with a long
 * and a short explanation.
 */
import { observer } from 'mobx-react-lite'
import { allGroups } from '../../data/CatalogSection'
import type { CatalogScreenState } from './CatalogScreenState'
import { NothingInSection, type Reason } from './NothingInSection'

/**
 * Each `recents` pair holds the long text first and the short one second; `reasonOf` picks them by
 * position.
 */
const words = {
  movies: {
    loading: 'Cargando películas…',
    failed: 'No se pudieron cargar las películas',
    recents: [
      'Todavía no hay películas recientes para mostrar. Empieza a reproducir títulos y aparecerán aquí.',
      'Sin películas recientes todavía.',
    ],
    favorites: 'No tienes películas en favoritos. Puedes añadirlas pulsando sobre el título que quieras.',
  },
  series: {
    loading: 'Cargando series…',
    failed: 'No se pudieron cargar las series',
    recents: [
      'Todavía no hay series recientes para mostrar. Empieza a reproducir episodios y aparecerán aquí.',
      'Sin series recientes todavía.',
    ],
    favorites: 'No tienes series en favoritos. Puedes añadirlas pulsando sobre el título que quieras.',
  },
}

/** Shown instead of films or series if there are none. */
export const NoTitles = observer(({ screen }: { screen: CatalogScreenState }) => {
  const { kind, tab } = screen
  const texts = words[kind === 'series' ? 'series' : 'movies']
  return (
    <NothingInSection
      screen={screen}
      icon={
        tab === 'favorites' ? 'starred' : tab === 'recents' ? 'recents' : kind === 'series' ? kind : 'movie'
      }
      loading={texts.loading}
      failed={texts.failed}
      reason={hasTitles => reasonOf(screen, hasTitles, texts)}
    />
  )
})

/**
 * The first matching case wins, so the order matters: a search explains an empty list on any tab,
 * and recents and favourites come before the check for an empty provider.
 */
function reasonOf(screen: CatalogScreenState, hasTitles: boolean, texts: (typeof words)['movies']): Reason {
  const { tab, group } = screen
  // Either search is enough, but spaces alone don't count.
  const isSearched = Boolean(screen.search.trim() || screen.libraryQuery.trim())
  if (isSearched) {
    const text = 'No hay resultados con estos filtros.'
    return ['Sin resultados', text, text]
  }
  if (tab === 'recents') return ['Último visto vacío', texts.recents[0]!, texts.recents[1]!]
  if (tab === 'favorites') {
    return ['No hay favoritos', texts.favorites, 'No tienes favoritos. Añádelos desde el contenido.']
  }
  // `hasTitles` is also true while the titles are still uncounted, so this advice to add a list
  // waits for a real count of 0.
  if (!hasTitles) {
    return [
      'Sin resultados',
      'No hay contenido disponible. Añade o activa una lista M3U o Xtream desde el gestor de listas.',
      'Añade una lista para empezar.',
    ]
  }
  // The provider does have titles here, yet even the widest group shows none.
  if (group === allGroups) {
    return [
      'Sin resultados',
      'No hay contenido disponible con los filtros actuales. Prueba a cambiar de grupo.',
      'No hay resultados con estos filtros.',
    ]
  }
  // Reached only with a particular group chosen, since `allGroups` was handled above.
  if (tab === 'groups') {
    return [
      'No hay grupos favoritos',
      'Este grupo favorito está vacío ahora mismo. Puedes añadir más grupos desde grupos globales.',
      'Grupo favorito vacío. Añade grupos desde globales.',
    ]
  }
  return [
    'No hay contenido en este grupo',
    'Prueba otro grupo o añade más contenido desde listas activas.',
    'Grupo vacío. Cambia de grupo.',
  ]
}

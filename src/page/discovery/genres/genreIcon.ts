/*
 * Finds the icon for a genre by its exact Spanish name, accents and capitals included; a name
 * without an entry gets the film icon.
 */
import type { IconName } from '../../ui/icons/icons'

const icons: Record<string, IconName> = {
  Acción: 'fast',
  Aventura: 'explore',
  Animación: 'animation',
  Drama: 'comedy',
  Comedia: 'mood',
  Terror: 'night',
  'Ciencia Ficción': 'rocket',
  Fantasía: 'discover',
  Romance: 'favorite',
  Misterio: 'mind',
  Suspense: 'watched',
  Crimen: 'legal',
  Documental: 'chapters',
  Histórica: 'institution',
  Musical: 'music',
  Familia: 'groups',
  Infantil: 'toys',
}

export const genreIcon = (name: string): IconName => icons[name] ?? 'movie'

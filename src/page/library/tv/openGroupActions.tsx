import { bilingual } from '../../window/language'
import { openActionSheet, SheetGroupHeader } from './TvActionSheet'
import type { TvLibraryState } from './TvLibraryState'

/** Opens the menu of a group, to mark it as a favourite or create a filter from it. */
export function openGroupActions({ kind, groups }: TvLibraryState, name: string, filterFrom: () => void) {
  const isFavorite = groups.isFavorite(name)
  const { include, exclude } = groups.filter.patterns
  const texts = kind === 'live' ? channelTexts() : genreTexts
  return openActionSheet({
    name,
    width: 300,
    tone: kind === 'live' ? 'ivory' : 'accent',
    header: <SheetGroupHeader name={name} icon={kind === 'movies' ? 'movie' : 'group'} />,
    options: [
      {
        icon: isFavorite ? 'starred' : 'notStarred',
        iconColor: 'var(--accent)',
        label: isFavorite ? texts.unmark : texts.mark,
        action: () => void groups.toggleFavorite(name),
      },
      {
        icon: 'filter',
        iconColor: 'var(--owned)',
        label: include.length + exclude.length > 0 ? texts.manage : texts.filter,
        action: filterFrom,
      },
      { icon: 'close', label: texts.close },
    ],
  })
}

const channelTexts = () => ({
  mark: bilingual('Marcar grupo como favorito', 'Mark group as favorite'),
  unmark: bilingual('Quitar grupo de favoritos', 'Remove group from favorites'),
  filter: bilingual('Crear filtro desde este grupo', 'Create filter from this group'),
  manage: bilingual('Gestionar filtro de grupos', 'Manage group filter'),
  close: bilingual('Cerrar', 'Close'),
})

const genreTexts = {
  mark: 'Marcar género como favorito ★',
  unmark: 'Quitar género de favoritos ★',
  filter: 'Crear filtro desde este género ⚡',
  manage: 'Gestionar filtro de géneros ⚡',
  close: 'Cerrar',
}

import type { StreamItem } from '../../../../core/catalog'
import { openTitleDetails } from '../../../details/openTitleDetails'
import { startPlayback } from '../../../player/startPlayback'
import type { AppObjects } from '../../../window/AppObjects'
import { bilingual } from '../../../window/language'
import { openActionSheet, SheetItemHeader } from '../TvActionSheet'
import type { TvLibrary } from '../TvLibraryScreen'

/** Actions for films on the TV. After playback or the film's page, the focus returns to the film. */
export function movieActions(app: AppObjects, { screen, focus }: TvLibrary) {
  const { favorites } = app.catalog
  const comeBackTo = (film: StreamItem) => {
    // The next OK leads to the panel again, where "Continuar" has the focus, and not to the film's page.
    screen.close()
    focus.focusItem(film)
  }
  const play = async (film: StreamItem) => {
    await startPlayback(app, { type: 'movie', film }, { from: 'whereLeft' })
    comeBackTo(film)
  }
  const openDetails = async (film: StreamItem) => {
    await openTitleDetails(film)
    comeBackTo(film)
  }
  return {
    play,
    openDetails,
    /** The first OK on a film moves the focus to its panel. Another OK on the same tile opens the film's page. */
    select(film: StreamItem) {
      if (screen.isOpened) return void openDetails(film)
      screen.open()
      focus.focusPanel()
    },
    openActions(film: StreamItem) {
      const isFavorite = favorites.isFavorite(film)
      void openActionSheet({
        name: film.name,
        width: 340,
        tone: 'accent',
        header: <SheetItemHeader item={film} icon="movie" />,
        options: [
          { icon: 'play', label: bilingual('Ver película', 'Watch movie'), action: () => void play(film) },
          {
            icon: 'info',
            label: bilingual('Más detalles', 'More details'),
            action: () => void openDetails(film),
          },
          {
            icon: isFavorite ? 'favorite' : 'notFavorite',
            iconColor: 'var(--favorite)',
            label: isFavorite
              ? bilingual('Quitar de Mis Películas', 'Remove from My Movies')
              : bilingual('Añadir a Mis Películas', 'Add to My Movies'),
            action: () => void favorites.toggleFavorite(film),
          },
          { icon: 'close', label: bilingual('Cerrar', 'Close') },
        ],
      })
    },
  }
}

/*
 * Fills the side panel below the chosen film with its progress, synopsis and the actions for
 * favourites, trailer and download. Metadata and watch records come from the caller, while the
 * favourite state is read from the catalogue, so the heart follows changes made elsewhere. The
 * synopsis has precedence over the loading ring, and the fallback text appears only once loading
 * has ended without one.
 */
import { observer } from 'mobx-react-lite'
import type { StreamItem, WatchHistory } from '../../../core/catalog'
import { watchedPart } from '../../../core/watching/resume'
import { openTrailerDialog } from '../../details/openTrailerDialog'
import type { TitleMetadata } from '../../details/TitleMetadata'
import { useDownload } from '../../downloads/useDownload'
import { PanelActionButton } from '../../ui/buttons'
import { ProgressLine } from '../../ui/states/ProgressLine'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects } from '../../window/AppObjects'
import { SidePanel } from './SidePanel'
import styles from './SidePanel.module.css'

interface Props {
  item: StreamItem
  metadata: TitleMetadata
  /** The film's watch history, newest first. */
  records: readonly WatchHistory[]
}

/** Tablets in landscape: synopsis, progress and further actions of the chosen film. */
export const MovieSynopsis = observer(({ item, metadata, records }: Props) => {
  const app = useAppObjects()
  const { overview, isLoading, trailerKey } = metadata
  const { favorites } = app.catalog
  const isFavorite = favorites.isFavorite(item)
  // Takes the newest record that yields a part, skipping those without one. A part of 0 still
  // counts as found, which is why the line below is tested against undefined and not for
  // truthiness.
  const watched = records.map(watchedPart).find(part => part !== undefined)
  return (
    <SidePanel icon="info" heading="SINOPSIS">
      {watched !== undefined && <ProgressLine value={watched} thickness={3} />}
      <div className={styles.scroller}>
        {overview ? (
          <p className={styles.text}>{overview}</p>
        ) : isLoading ? (
          <div className={styles.loading}>
            <ProgressRing size={24} />
          </div>
        ) : (
          <p className={styles.text}>Sinopsis no disponible para esta película.</p>
        )}
      </div>
      <div className={styles.actions}>
        <PanelActionButton
          icon={isFavorite ? 'favorite' : 'notFavorite'}
          label={isFavorite ? 'En favoritos' : 'Favorito'}
          color={isFavorite ? 'var(--heart)' : 'rgb(255 255 255 / 75%)'}
          onSelect={() => void favorites.toggleFavorite(item)}
        />
        {trailerKey && (
          <PanelActionButton
            icon="trailer"
            label="Tráiler"
            onSelect={() => void openTrailerDialog(app, trailerKey)}
          />
        )}
        <DownloadAction item={item} />
      </div>
    </SidePanel>
  )
})

/**
 * A component of its own, so that changes in the download state redraw only this button.
 */
const DownloadAction = observer(({ item }: { item: StreamItem }) => {
  const { isOffered, isPreparing, start } = useDownload(item)
  // Has to stay after `useDownload`: hooks must run on every render, even when no button is shown.
  if (!isOffered) return null
  return (
    <PanelActionButton
      icon={isPreparing ? 'waiting' : 'download'}
      label={isPreparing ? 'Preparando' : 'Descargar'}
      onSelect={start}
    />
  )
})

/*
 * Draws a row of cards for titles begun earlier, each with its picture, progress and name. A tap
 * resumes the title and a long press offers to remove it; both go through the shared
 * `BegunTitles`, and the row redraws when its observed titles change. The cards themselves only
 * display a record and report these two gestures.
 */
import { observer } from 'mobx-react-lite'
import { shownTitle } from '../../../core/titles/shownTitle'
import type { RecentWatch } from '../../../core/watching/recentWatches'
import { isWatchFinished, watchedPart } from '../../../core/watching/resume'
import { Artwork } from '../../ui/artwork/Artwork'
import { showConfirmDialog } from '../../ui/dialogs'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { LiveBadge } from '../../ui/posters/badges'
import { replaceSnackBar } from '../../ui/routes'
import type { BegunTitles } from '../BegunTitles'
import styles from './ContinueWatchingRow.module.css'

/** Titles to resume, on tablets in landscape. Renders nothing if there are none. */
export const ContinueWatchingRow = observer(({ begun }: { begun: BegunTitles }) => {
  if (begun.titles.length === 0) return null
  return (
    <section className={styles.section}>
      <h2 className={styles.heading}>
        <Icon name="playCircleOutline" size={18} />
        Continuar viendo
      </h2>
      <div className={styles.row}>
        {begun.titles.map(watch => (
          <ContinueWatchingCard
            key={watch.key}
            watch={watch}
            title={begun.nameOf(watch.record)}
            onSelect={() => void openContinueWatchingEntry(begun, watch)}
            onHold={() => void confirmRemoveHomeEntry(begun, watch)}
          />
        ))}
      </div>
    </section>
  )
})

async function openContinueWatchingEntry(begun: BegunTitles, watch: RecentWatch) {
  // A false result means that the title could not be resumed, and the user is told that the
  // current list lacks it.
  if (!(await begun.goOn(watch))) {
    replaceSnackBar('No se encontró el contenido en la lista actual', { durationMs: 3000 })
  }
}

/**
 * Removes the entry only after the user has confirmed; the dialog's message is the name shown on
 * the card.
 */
async function confirmRemoveHomeEntry(begun: BegunTitles, watch: RecentWatch) {
  const removes = await showConfirmDialog({
    title: 'Quitar de continuar viendo',
    message: begun.nameOf(watch.record),
    cancel: 'Cancelar',
    confirm: 'Quitar',
  })
  if (removes) await begun.remove(watch)
}

interface CardProps {
  watch: RecentWatch
  title: string
  onSelect: () => void
  onHold: () => void
}

const ContinueWatchingCard = ({ watch: { record }, title, onSelect, onHold }: CardProps) => {
  // `name` labels the focus target and is compared with `displayName`, both trimmed, so a
  // difference in outer spaces alone adds no second line. The visible heading is `title`, which
  // the row gets from `nameOf`.
  const { type, name, displayName, logo } = record
  const isLive = type === 'live'
  // Undefined for channels, which therefore get no progress bar. A part of 0 still draws the bar,
  // empty; 0.25 fills 25% of it.
  const watched = isLive ? undefined : watchedPart(record)
  // The episode's name. Left out for films, where it repeats the title, and after a finished episode, because the next
  // one will play.
  const detail = !isWatchFinished(record) && displayName?.trim() !== name.trim() && displayName?.trim()
  // The types "live" and "series" are also icon names, so they are used directly; other types get
  // the film icon.
  const icon = isLive || type === 'series' ? type : 'movie'
  return (
    <FocusTarget label={name} className={styles.card} onSelect={onSelect} onLongPress={onHold}>
      <div className={styles.picture}>
        <div className={isLive ? styles.logo : undefined}>
          <Artwork
            src={logo ?? undefined}
            fit={isLive ? 'contain' : 'cover'}
            shownWidth={150}
            fallback={<Icon name={icon} size={18} className={styles.missing} />}
          />
        </div>
        <span className={styles.play}>
          <Icon name="play" size={20} />
        </span>
        {isLive && (
          <span className={styles.live}>
            <LiveBadge />
          </span>
        )}
        {watched !== undefined && (
          <div className={styles.progress}>
            <div style={{ width: `${watched * 100}%` }} />
          </div>
        )}
      </div>
      <div className={styles.name}>{title}</div>
      {detail && <div className={styles.detail}>{shownTitle({ name: detail })}</div>}
    </FocusTarget>
  )
}

/*
 * Lays out the card for one chosen title, or a hint in its place, together with the buttons and
 * links that callers put into `actions`. Text comes from two sources: the name and group from
 * `item`, the year, rating and synopsis from `metadata`, which is observed and may still be
 * loading. The card therefore appears at once and fills in as `metadata` changes, with bars
 * standing in for the synopsis until then.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { versionTitle } from '../../../core/titles/shownTitle'
import type { TitleMetadata } from '../../details/TitleMetadata'
import { TitlePoster } from '../../details/TitlePoster'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import styles from './ChosenTitle.module.css'

interface Props {
  item: StreamItem
  metadata: TitleMetadata
  /** Maximum lines of the name; 2 by default. */
  nameLines?: number
  /** Maximum lines of the synopsis; 0 if it is shown elsewhere. */
  synopsisLines: number
  /** The provider's synopsis, used if there is no better one. */
  plot?: string | null
  /** Number of seasons and episodes of a series. */
  counts?: ReactNode
  actions: ReactNode
  onClose: () => void
}

/** The chosen film or series: picture, details, synopsis and actions. Fills its container. */
export const ChosenTitle = observer(({ item, metadata, nameLines = 2, ...props }: Props) => {
  // With `synopsisLines` at 0, the synopsis isn't mounted, but its container stays in the column.
  const { synopsisLines, plot, counts, actions, onClose } = props
  const { year, rating } = metadata
  // A name of spaces alone becomes empty and gets no tag. Below, spreading the string counts code
  // points, so that a cut can't split a surrogate pair. Names of up to 18 stay whole; one of 19
  // becomes its first 16 and an ellipsis, 17 in all.
  const group = item.categoryName.trim()
  return (
    <div className={styles.card}>
      <div className={styles.poster}>
        <TitlePoster item={item} better={metadata.posterUrl} iconSize={24} />
      </div>
      <div className={styles.column}>
        <div className={styles.heading}>
          <h2 className={styles.name} style={{ WebkitLineClamp: nameLines }}>
            {versionTitle(item)}
          </h2>
          <FocusTarget label="chosen_close" className={styles.close} aria-label="Cerrar" onSelect={onClose}>
            <Icon name="close" size={16} />
          </FocusTarget>
        </div>
        {counts && <div className={styles.counts}>{counts}</div>}
        <div className={styles.tags}>
          {year && <span>{year}</span>}
          {rating && <span>★ {rating}</span>}
          {group && <span>{[...group].length > 18 ? `${[...group].slice(0, 16).join('')}…` : group}</span>}
        </div>
        <div className={styles.synopsis}>
          {synopsisLines > 0 && <Synopsis metadata={metadata} lines={synopsisLines} plot={plot} />}
        </div>
        <div className={styles.actions}>{actions}</div>
      </div>
    </div>
  )
})

interface NothingProps {
  icon: IconName
  title: string
  text?: string
}

/** Shown while no title is chosen. */
export const NoChosenTitle = ({ icon, title, text }: NothingProps) => (
  <div className={styles.card}>
    <div className={styles.noPoster}>
      <Icon name={icon} size={28} />
    </div>
    <div className={styles.hint}>
      <strong>{title}</strong>
      {text && <span>{text}</span>}
    </div>
  </div>
)

interface SynopsisProps extends Pick<Props, 'metadata' | 'plot'> {
  lines: number
}

const Synopsis = observer(({ metadata, lines, plot }: SynopsisProps) => {
  const { isLoading } = metadata
  // The provider's text is held back while loading, so that it doesn't appear briefly and then
  // give way to a better one. An empty overview counts as none. Without any text, the result is
  // bars during loading and a notice afterwards.
  const overview = metadata.overview || (isLoading ? undefined : plot)
  if (overview) return <p style={{ '--lines': lines } as object}>{overview}</p>
  if (!isLoading) return <p className={styles.noSynopsis}>Sin sinopsis disponible</p>
  return (
    <>
      <i className={styles.bar} />
      <i className={styles.bar} />
    </>
  )
})

interface ActionProps {
  label: string
  /** Undefined disables and dims the button. */
  onSelect: (() => void) | undefined
  icon: IconName
  outlined?: boolean
  /** Shows only the icon, and hides the button if space is tight. */
  iconOnly?: boolean
}

/**
 * The label also serves as the accessible name, which keeps an `iconOnly` button understandable to
 * screen readers. A missing `onSelect` is what disables the button; there is no separate flag.
 */
export const ChosenTitleButton = ({ label, onSelect, icon, outlined, iconOnly }: ActionProps) => (
  <FocusTarget
    label={label}
    className={styles.button}
    data-outlined={outlined || undefined}
    data-narrow={iconOnly || undefined}
    aria-label={label}
    disabled={!onSelect}
    onSelect={onSelect}
  >
    <Icon name={icon} size={14} />
    {!iconOnly && <span>{label}</span>}
  </FocusTarget>
)

export const ChosenTitleLink = ({ label, onSelect }: { label: string; onSelect: () => void }) => (
  <FocusTarget label={label} className={styles.link} onSelect={onSelect}>
    {label}
  </FocusTarget>
)

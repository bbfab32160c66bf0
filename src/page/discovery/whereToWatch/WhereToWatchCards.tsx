import type { StreamItem } from '../../../core/catalog'
import { kindOfTmdbItem, type TmdbItem } from '../../../core/discovery/tmdbItem'
import { offerKindLabel, type WatchProviderOffer } from '../../../core/discovery/watchProviders'
import { normalizeQualityTag } from '../../../core/titles/quality'
import { shownTitle } from '../../../core/titles/shownTitle'
import { Artwork } from '../../ui/artwork/Artwork'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { ShrinkToFit } from '../../ui/ShrinkToFit'
import styles from './WhereToWatchCards.module.css'

/*
 * Cards of the TV's "where to watch" screen. The screen moves the cursor and tells each card if it is highlighted;
 * cards never take focus or handle keys.
 */

interface CardProps {
  highlighted: boolean
  /** Called for a tap or click. The screen itself handles the OK key. */
  onSelect: () => void
}

const card = (name: string | undefined, { highlighted, onSelect }: CardProps) => ({
  role: 'button',
  className: name,
  'data-highlighted': highlighted || undefined,
  onClick: onSelect,
})

/** A small button: search by voice, search by keyboard, or retry. */
export const WhereToWatchInputChip = ({
  icon,
  label,
  ...props
}: CardProps & { icon: IconName; label: string }) => (
  <div {...card(styles.input, props)}>
    <Icon name={icon} size={14} />
    {label}
  </div>
)

/** A large button that starts a search by voice or by keyboard. Shown while nothing has been searched for. */
export const WhereToWatchActionCard = ({
  icon,
  title,
  subtitle,
  ...props
}: CardProps & { icon: IconName; title: string; subtitle: string }) => (
  <div {...card(styles.action, props)}>
    <Icon name={icon} size={28} />
    <b>{title}</b>
    <small>{subtitle}</small>
  </div>
)

type FoundTitle = Pick<
  TmdbItem,
  'media_type' | 'title' | 'poster_path' | 'release_date' | 'first_air_date' | 'vote_average'
>

interface ResultProps extends CardProps {
  result: FoundTitle
  /** True if this title's streaming services and copies are shown beside the results. */
  selected: boolean
}

/** A film or series that was found. */
export const WhereToWatchResultCard = ({ result, selected, ...props }: ResultProps) => {
  const kind = kindOfTmdbItem(result)
  const date = kind === 'movie' ? result.release_date : result.first_air_date
  return (
    <div {...card(styles.result, props)} aria-pressed={selected}>
      <div className={styles.poster}>
        <Icon name={kind} size={20} />
        <Artwork src={result.poster_path || undefined} shownWidth={50} />
      </div>
      <div className={styles.texts}>
        <p className={styles.facts}>
          <Icon className={styles.kind} name={kind} size={11} />
          <b className={styles.kindName}>{kind === 'movie' ? 'PELÍCULA' : 'SERIE'}</b>
          {date.length >= 4 && <span>{`  ·  ${date.slice(0, 4)}`}</span>}
          {result.vote_average && (
            <span className={styles.vote}>
              <Icon className={styles.star} name="starred" size={10} />
              {result.vote_average}
            </span>
          )}
        </p>
        <p className={styles.title}>{result.title}</p>
      </div>
      <i className={styles.dot} />
      <span className={styles.arrow}>
        <Icon name="forward" size={14} />
      </span>
    </div>
  )
}

interface ProviderProps extends CardProps {
  provider: Pick<WatchProviderOffer, 'providerName' | 'logoUrl' | 'offers'>
  hasLink: boolean
}

/** A streaming service that has the title. */
export const WhereToWatchProviderTile = ({ provider, hasLink, ...props }: ProviderProps) => {
  const { providerName, logoUrl, offers } = provider
  return (
    <div {...card(styles.provider, props)} data-linked={hasLink || undefined}>
      <div className={styles.logo}>
        {logoUrl ? <Artwork src={logoUrl} shownWidth={36} /> : <Icon name="playCircle" size={20} />}
      </div>
      <p className={styles.providerName}>{providerName}</p>
      <div className={styles.offers}>
        <ShrinkToFit smallest={0.75}>{offers.map(offerKindLabel).join(' · ')}</ShrinkToFit>
      </div>
      <p className={styles.open}>OK · Abrir ↗</p>
    </div>
  )
}

interface GroupProps extends CardProps {
  name: string
  /** How many of the user's own copies are in the group. */
  count: number
  expanded: boolean
}

export const WhereToWatchGroupHeader = ({ name, count, expanded, ...props }: GroupProps) => (
  <div {...card(styles.group, props)} aria-expanded={expanded}>
    <Icon className={styles.fold} name={expanded ? 'arrowDown' : 'arrowRight'} size={14} />
    <span className={styles.name}>{name}</span>
    <span className={styles.count}>{count}</span>
  </div>
)

type OwnCopy = Pick<StreamItem, 'name' | 'logo' | 'type' | 'qualityTag'>

/** One of the user's own copies, below its group. */
export const WhereToWatchItemRow = ({ item, ...props }: CardProps & { item: OwnCopy }) => {
  const quality = item.qualityTag?.trim() || normalizeQualityTag(item.name)
  return (
    <div {...card(styles.item, props)}>
      <div className={styles.thumbnail}>
        <Artwork
          src={item.logo || undefined}
          shownWidth={22}
          fallback={<Icon name={item.type === 'movie' ? 'movie' : 'series'} size={12} />}
        />
      </div>
      <span className={styles.name}>{shownTitle(item)}</span>
      {quality && <span className={styles.quality}>{quality}</span>}
      {props.highlighted && <Icon className={styles.play} name="play" size={14} />}
    </div>
  )
}

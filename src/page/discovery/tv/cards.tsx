import type { IconName } from '../../ui/icons/icons'
import { FocusDot, LiveBadge, OwnedBadge } from '../../ui/posters/badges'
import { CutText } from '../../ui/posters/CutText'
import { MissingPicture } from '../../ui/posters/missing'
import { Poster } from '../../ui/posters/Poster'
import styles from './cards.module.css'

interface CardProps {
  title: string
  picture: string | null | undefined
  onSelect?: () => void
}

interface HomeCardProps extends CardProps {
  icon: 'movie' | 'series'
  width: number
  focused: boolean
  owned: boolean
}

/** A new title on the TV home, from a streaming service or the user's list. */
export const TvHomeNewsCard = ({ width, focused, owned, icon, ...card }: HomeCardProps) => (
  <Poster
    className={`${styles.home} ${styles.news}`}
    style={{ width }}
    picture={card.picture}
    widest={520}
    missing={<MissingPicture icon={icon} size={26} />}
    caption={
      <CutText className={styles.newsTitle} lines={2}>
        {card.title}
      </CutText>
    }
    captionPlace="below"
    topLeft={focused && <FocusDot />}
    topRight={owned && <OwnedBadge />}
    focused={focused}
    onSelect={card.onSelect}
  />
)

interface AiPickCardProps extends HomeCardProps {
  /** Why the title was picked; `reasonKind` determines its colour. */
  reason: string
  reasonKind: string
}

export const TvHomeAiPickCard = ({
  width,
  focused,
  owned,
  icon,
  reason,
  reasonKind,
  ...card
}: AiPickCardProps) => (
  <Poster
    className={styles.home}
    style={{ width }}
    picture={card.picture}
    widest={600}
    missing={<MissingPicture icon={icon} size={28} />}
    caption={
      <div className={styles.pick}>
        <CutText lines={1}>{card.title}</CutText>
        <span className={styles.reason} data-kind={reasonKind}>
          {reason}
        </span>
      </div>
    }
    captionPlace="below"
    topLeft={focused && <FocusDot />}
    topRight={owned && <OwnedBadge />}
    focused={focused}
    onSelect={card.onSelect}
  />
)

interface ContinueCardProps extends CardProps {
  /** Shown if there is no picture. */
  icon: IconName
  width: number
  focused: boolean
  live: boolean
  progress: number
  /** True while OK is held on the card, which is how it is removed. */
  held: boolean
}

/** A title to resume, on the TV home. */
export const TvHomeContinueCard = ({ live, progress, held, ...card }: ContinueCardProps) => (
  <Poster
    className={styles.continue}
    style={{ width: card.width, height: card.width * 1.5 }}
    picture={card.picture}
    fit={live ? 'contain' : 'cover'}
    widest={520}
    missing={<MissingPicture icon={card.icon} size={26} name={card.title} />}
    caption={live ? undefined : <CutText lines={2}>{card.title}</CutText>}
    topLeft={card.focused && <FocusDot />}
    bottomLeft={live && <LiveBadge />}
    progress={live ? 0 : progress}
    focused={card.focused}
    held={held}
    onSelect={card.onSelect}
  />
)

import type { FocusNode, KeyHandler } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import { FocusDot, LiveBadge } from './badges'
import { MissingPicture } from './missing'
import styles from './OverlaidPoster.module.css'
import { Poster } from './Poster'

interface CardProps {
  title: string
  picture: string | null | undefined
  /** The sign of its kind, for a missing picture. */
  icon: IconName
  width?: number
  focused: boolean
  onSelect?: (() => void) | undefined
}

/** A title in the results of the TV search. The screen draws its own cursor. */
export const TvSearchResultTile = ({
  title,
  picture,
  isLogo,
  icon,
  width,
  focused,
  onSelect,
}: CardProps & { isLogo?: boolean }) => (
  <Poster
    className={styles.result}
    style={{ width }}
    picture={picture}
    fit={isLogo ? 'contain' : 'cover'}
    missing={<MissingPicture icon={icon} />}
    caption={<Name text={title} lines={4} />}
    topLeft={focused && <FocusDot />}
    focused={focused}
    onSelect={onSelect}
  />
)

/** A suggestion before a TV search, in a row of a given height. */
export const TvResultCard = ({
  title,
  picture,
  icon,
  width,
  height,
  focused,
  onSelect,
}: CardProps & { height: number }) => (
  <Poster
    className={styles.result}
    style={{ width, height, fontSize: height >= 150 ? 10 : 9 }}
    picture={picture}
    missing={<MissingPicture icon={icon} />}
    caption={<Name text={title} lines={4} />}
    topRight={focused && <FocusDot />}
    focused={focused}
    onSelect={onSelect}
  />
)

interface ContinueCardProps extends CardProps {
  width: number
  live: boolean
  progress: number
  /** OK is held: the card is about to go. */
  held: boolean
}

/** Something begun, on the TV home. */
export const TvHomeContinueCard = ({ live, progress, held, ...card }: ContinueCardProps) => (
  <Poster
    className={styles.continue}
    style={{ width: card.width, height: card.width * 1.5 }}
    picture={card.picture}
    fit={live ? 'contain' : 'cover'}
    widest={520}
    missing={<MissingPicture icon={card.icon} size={26} name={card.title} />}
    caption={live ? undefined : <Name text={card.title} lines={2} />}
    topLeft={card.focused && <FocusDot />}
    bottomLeft={live && <LiveBadge />}
    progress={live ? 0 : progress}
    focused={card.focused}
    held={held}
    onSelect={card.onSelect}
  />
)

interface GenreCardProps extends Omit<CardProps, 'focused' | 'width'> {
  year: string
  owned: boolean
  node: FocusNode
  onKey: KeyHandler
}

/** A title of a genre on the TV. It is a place for the focus itself. */
export const GenrePosterTile = ({
  title,
  year,
  picture,
  icon,
  owned,
  node,
  onSelect,
  onKey,
}: GenreCardProps) => (
  <Poster
    className={styles.genre}
    picture={picture}
    missing={<MissingPicture icon={icon} size={32} />}
    caption={
      <>
        <Name text={title} lines={2} />
        {year && <small>{year}</small>}
      </>
    }
    topRight={owned && <Icon className={styles.owned} name="playCircle" size={18} />}
    target={{
      node,
      onKey,
      onSelect,
      scrollTo: { alignment: 0.3, ms: 0 },
    }}
  />
)

const Name = ({ text, lines }: { text: string; lines: number }) => (
  <div className={styles.name} style={{ WebkitLineClamp: lines }}>
    {text}
  </div>
)

import type { ReactNode } from 'react'
import type { FocusNode } from '../focus'
import { FocusDot, OwnedBadge } from './badges'
import styles from './CaptionedPoster.module.css'
import { MissingLetter, MissingPicture } from './missing'
import { Poster } from './Poster'

interface CardProps {
  title: string
  picture: string | null | undefined
  onSelect?: (() => void) | undefined
}

/** What else is like the title on this TV page. The page moves the focus. */
export const SimilarTitleCard = ({ node, ...card }: CardProps & { node: FocusNode }) => (
  <Poster
    className={styles.similar}
    picture={card.picture}
    missing={<MissingPicture icon="movie" size={28} />}
    caption={<Lines className={styles.similarTitle} text={card.title} max={2} />}
    captionPlace="below"
    target={{ node, onSelect: card.onSelect }}
  />
)

/** A title of the metadata service in the genre grid. */
export const TmdbGridCard = ({ year, owned, ...card }: CardProps & { year: string; owned: boolean }) => (
  <Poster
    className={styles.grid}
    picture={card.picture}
    missing={<MissingPicture icon="movie" />}
    caption={
      <div className={styles.gridTexts}>
        <Lines text={card.title} max={2} />
        {year && <small>{year}</small>}
      </div>
    }
    captionPlace="below"
    topRight={owned && <OwnedBadge />}
    target={{ label: card.title, onSelect: card.onSelect }}
  />
)

/** Something of one's own lists, offered before a search on the phone. */
export const SearchSuggestionCard = (card: CardProps) => (
  <Poster
    className={styles.suggestion}
    picture={card.picture}
    missing={<MissingLetter name={card.title} />}
    caption={<Lines className={styles.suggestionTitle} text={card.title} max={1} />}
    captionPlace="below"
    target={{ label: card.title, onSelect: card.onSelect }}
  />
)

interface HomeCardProps extends CardProps {
  width: number
  focused: boolean
  owned: boolean
}

/** News of the streaming services on the TV home. */
export const TvHomeNewsCard = ({ width, focused, owned, ...card }: HomeCardProps) => (
  <Poster
    className={`${styles.home} ${styles.news}`}
    style={{ width }}
    picture={card.picture}
    widest={520}
    missing={null}
    caption={<Lines className={styles.newsTitle} text={card.title} max={2} />}
    captionPlace="below"
    topLeft={focused && <FocusDot />}
    topRight={owned && <OwnedBadge />}
    focused={focused}
    onSelect={card.onSelect}
  />
)

interface AiPickCardProps extends HomeCardProps {
  icon: 'movie' | 'series'
  /** Why it was picked, and the kind of reason, which gives the colour. */
  reason: string
  reasonKind: string
}

/** A title that the assistant picked for the TV home. */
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
        <Lines text={card.title} max={1} />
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

const Lines = ({
  text,
  max,
  className = '',
}: {
  text: ReactNode
  max: number
  className?: string | undefined
}) => (
  <div className={`${styles.lines} ${className}`} style={{ WebkitLineClamp: max }}>
    {text}
  </div>
)

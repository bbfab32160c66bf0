/*
 * Two ways to dress the shared `Poster`, both with the caption below and the title as focus label.
 * They differ in what stands in for an absent picture: an icon in the genre grid, a letter from
 * the title among the suggestions.
 */
import { OwnedBadge } from '../../../ui/posters/badges'
import { CutText } from '../../../ui/posters/CutText'
import { MissingLetter, MissingPicture } from '../../../ui/posters/missing'
import { Poster } from '../../../ui/posters/Poster'
import styles from './cards.module.css'

/**
 * What both cards have in common. The grid card adds a year, which is left out if it is an empty
 * string, and a badge for owned titles.
 */
interface CardProps {
  title: string
  /**
   * Accepts null as well as undefined, so callers can hand over the picture of an item as it is.
   */
  picture: string | null | undefined
  onSelect?: () => void
}

/** A title in the genre grid. */
export const TmdbGridCard = ({ year, owned, ...card }: CardProps & { year: string; owned: boolean }) => (
  <Poster
    className={styles.grid}
    picture={card.picture}
    missing={<MissingPicture icon="movie" />}
    caption={
      <div className={styles.gridTexts}>
        <CutText lines={2}>{card.title}</CutText>
        {year && <small>{year}</small>}
      </div>
    }
    captionPlace="below"
    topRight={owned && <OwnedBadge />}
    target={{ label: card.title, onSelect: card.onSelect }}
  />
)

/** A title from the active list, suggested before a search. */
export const SearchSuggestionCard = (card: CardProps) => (
  <Poster
    className={styles.suggestion}
    picture={card.picture}
    missing={<MissingLetter name={card.title} />}
    caption={
      <CutText className={styles.suggestionTitle} lines={1}>
        {card.title}
      </CutText>
    }
    captionPlace="below"
    target={{ label: card.title, onSelect: card.onSelect }}
  />
)

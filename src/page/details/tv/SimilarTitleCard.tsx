import type { FocusNode } from '../../ui/focus'
import { CutText } from '../../ui/posters/CutText'
import { MissingPicture } from '../../ui/posters/missing'
import { Poster } from '../../ui/posters/Poster'
import styles from './SimilarTitleCard.module.css'

interface Props {
  title: string
  picture: string | null | undefined
  onSelect?: () => void
  node: FocusNode
}

/** A similar title on a title's TV page, which handles the arrow keys. */
export const SimilarTitleCard = ({ node, ...card }: Props) => (
  <Poster
    className={styles.similar}
    picture={card.picture}
    missing={<MissingPicture icon="movie" size={28} />}
    caption={
      <CutText className={styles.similarTitle} lines={2}>
        {card.title}
      </CutText>
    }
    captionPlace="below"
    target={{ node, onSelect: card.onSelect }}
  />
)

import type { StreamItem } from '../../core/catalog'
import { Artwork } from '../ui/artwork/Artwork'
import { Icon } from '../ui/icons/Icon'
import styles from './TitlePoster.module.css'

interface Props {
  item: Pick<StreamItem, 'type' | 'logo'>
  /** Of the item's own picture. */
  fit?: 'contain' | 'cover'
  /** A better picture than the list has: it comes over the one that is there. */
  better: string | undefined
  /** It is a poster and fills the frame; logos come in any shape. */
  fills?: boolean
  iconSize: number
}

/** Wide enough for the picture to be the very one of the tile that was pressed, which the browser still has. */
const tileWidth = 120

/** Fills its (positioned) parent with the best picture of a title that is there at the moment. */
export const TitlePoster = ({ item, fit = 'contain', better, fills = fit === 'cover', iconSize }: Props) => {
  const own = item.logo ?? undefined
  return (
    <>
      <Artwork
        src={own}
        fit={fit}
        shownWidth={tileWidth}
        fallback={
          <div className={styles.missing}>
            <Icon name={item.type === 'series' ? 'series' : 'movie'} size={iconSize} />
          </div>
        }
      />
      {better ? <Artwork src={better} fit={fills ? 'cover' : 'contain'} /> : <Artwork src={own} fit={fit} />}
    </>
  )
}

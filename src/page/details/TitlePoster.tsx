import type { StreamItem } from '../../core/catalog'
import { Artwork } from '../ui/artwork/Artwork'
import { Icon } from '../ui/icons/Icon'
import styles from './TitlePoster.module.css'

interface Props {
  item: Pick<StreamItem, 'type' | 'logo'>
  /** How the item's own picture fits into the frame. */
  fit?: 'contain' | 'cover'
  /** A better picture than the item's own, shown on top of it. */
  better: string | undefined
  /** True if `better` is a poster, which fills the frame. Logos come in any shape and are shown whole. */
  fills?: boolean
  iconSize: number
}

/**
 * Width of a typical tile in a grid. The item's own picture is first requested at this width, because the browser
 * usually has that file cached.
 */
const tileWidth = 120

/** Fills its (positioned) parent with the best picture available so far. */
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

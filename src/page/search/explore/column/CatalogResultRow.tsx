/*
 * Lays out one kind of search result as a titled group of tiles, cut to a first batch until the
 * user expands it. Live channels get a logo tile that goes through openCatalogItem, while other
 * items get a poster tile that opens their details. The row works out the names of the poster
 * tiles over the whole list and passes them down; live tiles derive their own name. An empty list
 * renders nothing, so a caller can place a row for each kind without checking it first.
 */
import { useMemo, useState } from 'react'
import { type StreamItem, streamItemKey } from '../../../../core/catalog'
import { namesApart, shownName } from '../../../../core/titles/shownTitle'
import { openTitleDetails } from '../../../details/openTitleDetails'
import { openCatalogItem } from '../../../discovery/openCatalogItem'
import { Artwork } from '../../../ui/artwork/Artwork'
import { FocusTarget } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import { MissingPicture } from '../../../ui/posters/missing'
import { Poster } from '../../../ui/posters/Poster'
import { PosterName } from '../../../ui/posters/PosterName'
import { useAppObjects } from '../../../window/AppObjects'
import { kindIcon } from '../../kindIcon'
import styles from './CatalogResultRow.module.css'
import { ResultsHeader, ShowMoreToggle } from './ShowMoreToggle'

/**
 * A row of 12 or fewer items has no toggle. With 30 items, the first 12 show and the toggle counts
 * 18 as hidden.
 */
const firstCount = 12

/** Search results of one kind, best first. */
export const CatalogResultRow = ({ title, items }: { title: string; items: readonly StreamItem[] }) => {
  const [expanded, setExpanded] = useState(false)
  // The names are worked out from all items, including hidden ones, so a tile keeps its name when
  // the row expands. The hook stands before the early return because React needs the same hooks on
  // each render.
  const nameOf = useMemo(() => namesApart(items), [items])
  if (items.length === 0) return null
  return (
    <section className={styles.row}>
      <ResultsHeader title={title} count={items.length} />
      <div className={styles.tiles}>
        {(expanded ? items : items.slice(0, firstCount)).map(item =>
          item.type === 'live' ? (
            <LiveResultTile key={streamItemKey(item)} item={item} />
          ) : (
            <PosterResultTile key={streamItemKey(item)} item={item} name={nameOf(item)} />
          ),
        )}
      </div>
      {items.length > firstCount && (
        <ShowMoreToggle
          expanded={expanded}
          hiddenCount={items.length - firstCount}
          onSelect={() => setExpanded(!expanded)}
        />
      )}
    </section>
  )
}

const LiveResultTile = ({ item }: { item: StreamItem }) => {
  const app = useAppObjects()
  return (
    <FocusTarget
      label={item.name}
      className={styles.channel}
      onSelect={() => void openCatalogItem(app, item, { entersHistory: false })}
    >
      <div className={styles.logo}>
        <Artwork src={item.logo ?? undefined} fit="contain" fallback={<Icon name="live" size={24} />} />
      </div>
      <span className={styles.name}>{shownName(item)}</span>
    </FocusTarget>
  )
}

const PosterResultTile = ({ item, name }: { item: StreamItem; name: string }) => {
  // The picture and the name below it share this handler, so both open the same details.
  const open = () => void openTitleDetails(item)
  return (
    <div className={styles.title}>
      <Poster
        className={styles.poster}
        name={item.name}
        picture={item.logo}
        missing={<MissingPicture icon={kindIcon(item.type)} size={30} />}
        bottomLeft={item.qualityTag && <span className={styles.quality}>{item.qualityTag}</span>}
        target={{ label: item.name, onSelect: open }}
      />
      <PosterName className={styles.name} onSelect={open}>
        {name}
      </PosterName>
    </div>
  )
}

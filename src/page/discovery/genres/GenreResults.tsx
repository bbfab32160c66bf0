import { observer } from 'mobx-react-lite'
import { useLayoutEffect } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { openTitleDetails, openTmdbTitle } from '../../details/openTitleDetails'
import { TmdbAttribution } from '../../ui/brand/TmdbAttribution'
import {
  type FocusNode,
  FocusScope,
  FocusTarget,
  firstHandler,
  type KeyHandler,
  type KeyPress,
  onKeys,
} from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { gridMove } from '../../ui/lists/gridMove'
import { curves } from '../../ui/motion'
import { replaceSnackBar } from '../../ui/routes'
import { CatalogSkeletonGrid } from '../../ui/states/CatalogSkeletonGrid'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { useWidth } from '../../ui/useWidth'
import type { HomeTitle } from '../HomeLists'
import { openHomeTitle } from '../openHomeTitle'
import { useOwnCopy } from '../useIsOwned'
import type { GenreBrowser } from './GenreBrowser'
import { GenrePosterTile } from './GenrePosterTile'
import styles from './GenreResults.module.css'

const gap = 10
const aspectRatio = 0.62
const padding = { left: 8, top: 4, right: 24, bottom: 8 }
const genreGridColumns = (width: number) => Math.max(4, Math.min(Math.floor(width / 110), 9))

/** The titles of the selected genre, or why there are none. */
export const GenreResults = observer(({ browser }: { browser: GenreBrowser }) => {
  const { focusKindTab, focusRow } = browser
  const columns = genreGridColumns(useWidth(() => browser.results.element))
  return (
    <FocusScope
      node={browser.results}
      className={styles.results}
      onKey={onKeys({ up: focusKindTab, left: () => focusRow() })}
    >
      <Content browser={browser} columns={columns} />
    </FocusScope>
  )
})

interface Props {
  browser: GenreBrowser
  columns: number
}

const Content = observer(({ browser, columns }: Props) => {
  const { items, isLoading, hasFailed } = browser.shelf?.titles ?? { items: [], isLoading: true }
  if (items.length > 0)
    return <Shelf key={`${browser.kind}${browser.genre.name}`} browser={browser} columns={columns} />
  if (isLoading) {
    return (
      <div className={styles.waiting}>
        <CatalogSkeletonGrid columns={columns} childAspectRatio={aspectRatio} gap={gap} padding={padding} />
      </div>
    )
  }
  if (!hasFailed) return <StateMessage icon="searchEmpty" title="Sin resultados para este género" />
  return (
    <StateMessage
      error
      icon="cloudOff"
      title="No se pudieron cargar los resultados"
      action={{ label: 'Reintentar', icon: 'refresh', node: browser.retryButton, onSelect: browser.retry }}
    />
  )
})

const Shelf = observer(({ browser, columns }: Props) => {
  const { titles, tiles } = browser.shelf!
  const count = titles.items.length
  // Starts each genre at the top. This runs whenever another genre is shown, because the `key` of this component
  // contains the genre.
  useLayoutEffect(() => void browser.results.element?.scrollTo(0, 0), [browser])
  const focusTile = (index: number) => tiles.nodeAt(index).focus()
  const move = (index: number, { key, phase }: KeyPress) => {
    if (phase === 'up' || (key !== 'left' && key !== 'right' && key !== 'up' && key !== 'down')) return false
    const next = gridMove(index, key, { count, across: columns })
    if (next !== 'edge') focusTile(next)
    else if (key === 'left') browser.focusRow()
    else if (key === 'up') browser.focusKindTab()
    else if (key === 'down' && titles.hasMore && !titles.isLoadingMore) browser.moreButton.focus()
    else return false
    return true
  }
  return (
    <div
      className={styles.shelf}
      style={{ padding: `${padding.top}px ${padding.right}px ${padding.bottom}px ${padding.left}px` }}
    >
      <div className={styles.grid} style={{ gap, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
        {titles.items.map((title, index) => (
          <div key={`${title.id}_${index}`} style={{ aspectRatio }}>
            <Tile
              title={title}
              node={tiles.nodeAt(index)}
              onKey={firstHandler(press => move(index, press), onKeys({ back: browser.focusKindTab }))}
            />
          </div>
        ))}
      </div>
      {(titles.hasMore || titles.isLoadingMore) && (
        <MoreButton browser={browser} onUp={() => focusTile(Math.floor((count - 1) / columns) * columns)} />
      )}
      {browser.hasMetadata && <TmdbAttribution padding="8px" />}
    </div>
  )
})

interface TileProps {
  title: HomeTitle
  node: FocusNode
  onKey: KeyHandler
}

const Tile = observer(({ title, node, onKey }: TileProps) => {
  const date = title.release_date || title.first_air_date
  const copy = useOwnCopy(title)
  return (
    <GenrePosterTile
      title={title.title}
      year={date.slice(0, 4)}
      picture={title.poster_path}
      icon="movieOutline"
      owned={copy !== undefined}
      node={node}
      onKey={onKey}
      onSelect={() => void openGenreTitle(title, copy)}
    />
  )
})

/** Opens the title's page, with the user's own copy if there is one. */
async function openGenreTitle(title: HomeTitle, copy?: StreamItem) {
  if (title.own) await openHomeTitle(title)
  else if (Number(title.id) > 0) await openTmdbTitle(title, copy && { item: copy })
  else if (copy) await openTitleDetails(copy, { factsFirst: true })
  else replaceSnackBar('No disponible — intenta buscar por texto', { durationMs: 2000 })
}

const MoreButton = observer(({ browser, onUp }: { browser: GenreBrowser; onUp: () => void }) => {
  const { isLoadingMore, pagesLoaded, pageCount } = browser.shelf!.titles
  return (
    <FocusTarget
      node={browser.moreButton}
      className={styles.more}
      aria-busy={isLoadingMore}
      // Scrolls to the very bottom, because the button is too close to the end to reach the top of the view.
      scrollTo={{ alignment: 0, ms: 220, curve: curves.easeOutCubic }}
      onKey={onKeys({ up: onUp }, { repeats: true })}
      onSelect={() => void browser.loadMore()}
    >
      <span>
        <Icon name="add" size={16} />
        Cargar más
        <small>{`(pág. ${pagesLoaded}/${pageCount})`}</small>
      </span>
      {isLoadingMore && <ProgressRing size={18} color="currentColor" />}
    </FocusTarget>
  )
})

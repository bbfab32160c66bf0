import { observer } from 'mobx-react-lite'
import { type Ref, useImperativeHandle, useState } from 'react'
import type { SeriesEpisode } from '../../core/catalog'
import { twoDigits } from '../../core/time/playbackTime'
import { cleanEpisodeTitle } from '../../core/titles/seasons'
import { type FocusNode, FocusNodePool, FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { VirtualList } from '../ui/lists'
import { curves } from '../ui/motion'
import { useCatalog } from '../window/AppObjects'
import styles from './TvEpisodeList.module.css'

interface Props {
  /** Key of the season. When it changes, the list starts at the top. */
  season: string
  seriesName: string
  episodes: readonly SeriesEpisode[]
  /** Node of the first row. The same for every season, so that the screen can always focus it. */
  firstNode: FocusNode
  onFocused: (index: number) => void
  onPlay: (episode: SeriesEpisode, index: number) => void
  onUp: () => void
  /** Called for Left; `onUp` by default. */
  onLeft?: () => void
  /** For a panel beside a grid, where Down wraps from the last episode to the first. */
  compact?: boolean
  ref?: Ref<EpisodeRows>
}

export interface EpisodeRows {
  focusAt(index: number): void
}

/** The episodes of one season on the TV. Fills the available height. */
export const TvEpisodeList = (props: Props) =>
  props.episodes.length > 0 ? (
    <Episodes key={props.season} {...props} />
  ) : (
    <p className={styles.empty} data-compact={props.compact || undefined}>
      Sin episodios disponibles
    </p>
  )

const Episodes = observer(({ episodes, seriesName, compact = false, ref, ...on }: Props) => {
  const { favorites } = useCatalog()
  const [nodes] = useState(() => new NodesAfterFirst(compact ? 'tv_ep' : 'tv_sd_ep', on.firstNode))
  useImperativeHandle(ref, () => ({ focusAt: index => nodes.nodeAt(index).focus() }))
  const last = episodes.length - 1
  const wrapsAround = compact && last > 0
  return (
    <VirtualList
      items={episodes}
      itemSize={compact ? 24 : 46}
      gap={compact ? 0 : 6}
      padding={compact ? { left: 10, top: 0, right: 10, bottom: 8 } : 0}
      nodes={nodes}
      repeats={false}
      edges={{
        up: on.onUp,
        down: wrapsAround ? () => nodes.nodeAt(0).focus() : () => {},
        left: on.onLeft ?? on.onUp,
      }}
      className={styles.list}
    >
      {(episode, index, node) => (
        <FocusTarget
          node={node}
          className={styles.row}
          data-compact={compact || undefined}
          scrollTo={{
            alignment: compact ? 0.5 : index === 0 ? 0 : index === last ? 1 : 0.3,
            ms: 180,
            curve: curves.easeOut,
          }}
          selectKeys={({ key }) => key === 'ok'}
          onSelect={() => on.onPlay(episode, index)}
          onFocusChange={focused => focused && on.onFocused(index)}
        >
          <WatchedMark isWatched={favorites.isEpisodeWatched(episode.id)} size={compact ? 12 : 15} />
          <span className={styles.number}>E{twoDigits(episode.episodeNumber)}</span>
          <span className={styles.title}>
            {cleanEpisodeTitle(episode.title, episode.episodeNumber, seriesName)}
          </span>
          <Icon className={styles.play} name="play" size={compact ? 12 : 16} />
        </FocusTarget>
      )}
    </VirtualList>
  )
})

const WatchedMark = ({ isWatched, size }: { isWatched: boolean; size: number }) => (
  <Icon
    className={isWatched ? styles.watched : styles.unwatched}
    name={isWatched ? 'success' : 'playCircleOutline'}
    size={size}
  />
)

/** The focus nodes of the rows. The first row uses `firstNode`, which the screen provides. */
class NodesAfterFirst extends FocusNodePool {
  readonly #first: FocusNode

  constructor(prefix: string, first: FocusNode) {
    super(prefix)
    this.#first = first
    first.reveal = () => this.revealIndex?.(0) ?? false
  }

  override nodeAt(index: number): FocusNode {
    return index <= 0 ? this.#first : super.nodeAt(index)
  }
}

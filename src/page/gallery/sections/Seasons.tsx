/*
 * Renders a season chip row above an episode list, twice: at full and at compact width. Choosing a
 * chip stores the season, which selects the episodes for the list below, and each copy has its own
 * choice and its own focus nodes. Both read the watched marks from a minimal catalog supplied
 * through context.
 */
import { useState } from 'react'
import type { SeriesEpisode } from '../../../core/catalog'
import { TvEpisodeList } from '../../details/TvEpisodeList'
import { TvSeasonChipRow } from '../../details/TvSeasonChipRow'
import { FocusNode } from '../../ui/focus'
import { type AppObjects, AppObjectsContext } from '../../window/AppObjects'
import styles from '../gallery.module.css'
import { told } from '../told'

/**
 * Numbers episodes from 1 but builds ids from the zero-based index: the first of season 1 has id
 * '10' and the title 'Casa S01E01 - Capítulo 1.1'. The second has an empty title, to show how the
 * list copes with that.
 */
const episodesOf = (season: number, count: number): SeriesEpisode[] =>
  Array.from({ length: count }, (_, index) => ({
    id: `${season}${index}`,
    title: index === 1 ? '' : `Casa S0${season}E0${index + 1} - Capítulo ${season}.${index + 1}`,
    episodeNumber: index + 1,
    containerExtension: 'mp4',
    plot: null,
  }))
/**
 * JavaScript lists integer-like keys in ascending order, so enumerating this gives 1, 2, 10
 * whatever the order written here. Season 2 is empty and season 1 has 40 episodes, enough to
 * scroll.
 */
const seasons = { 10: episodesOf(10, 2), 2: episodesOf(2, 0), 1: episodesOf(1, 40) }

/**
 * Marks just the first episode of season 1 as watched. Nothing else of the app's objects exists
 * here, which the cast hides from the type checker.
 */
const objects = {
  catalog: { favorites: { isEpisodeWatched: (id: string) => id === '10' } },
} as unknown as AppObjects
const actions = told('onLeft', 'onPlay')

/**
 * The seasons and episodes of a series on the TV, in both forms: as on the series' page, and compact, as beside the
 * grid of series.
 */
export const Seasons = () => (
  <AppObjectsContext value={objects}>
    <div className={styles.column}>
      <Series />
      <Series compact />
    </div>
  </AppObjectsContext>
)

const Series = ({ compact = false }) => {
  // A string because object keys are strings at run time; the lookup of the episodes casts it back
  // to the numeric key type.
  const [season, select] = useState('1')
  // The name differs by form, so the two copies on the page do not share one.
  const [chip] = useState(() => new FocusNode(compact ? 'tv_series_chip_0' : 'tv_sd_chip0'))
  // Down in the chips focuses this node, and Up in the list returns to `chip`.
  const [episode] = useState(() => new FocusNode(compact ? 'tv_series_ep_0' : 'tv_sd_ep0'))
  return (
    <div
      style={{
        display: 'flex',
        width: compact ? 240 : 480,
        maxWidth: '100%',
        height: 220,
        flexDirection: 'column',
      }}
    >
      <TvSeasonChipRow
        compact={compact}
        seasons={seasons}
        selected={season}
        firstNode={chip}
        onSelect={select}
        onLeft={actions.onLeft}
        onDown={() => episode.focus()}
      />
      <TvEpisodeList
        compact={compact}
        season={season}
        seriesName="Casa"
        episodes={seasons[season as unknown as keyof typeof seasons]}
        firstNode={episode}
        onFocused={() => {}}
        onPlay={actions.onPlay}
        onUp={() => chip.focus()}
      />
    </div>
  )
}

import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { SeriesEpisode } from '../../core/catalog'
import { cleanEpisodeTitle } from '../../core/titles/seasons'
import { canDownloadItem } from '../downloads/canDownloadItem'
import { downloadEpisode, episodeItem } from '../downloads/useDownload'
import { useAppObjects } from '../window/AppObjects'
import styles from './EpisodeList.module.css'
import { EpisodeTile } from './EpisodeTile'
import type { SeriesSeasons } from './SeriesSeasons'

interface Props {
  seasons: SeriesSeasons
  /** The episodes of one season. */
  episodes: readonly SeriesEpisode[]
  picture: string | undefined
  compact?: boolean
  /**
   * Set on the series' own page, but not in a panel beside a list. Offers downloads, and keeps the scroll position when
   * the window is rotated.
   */
  onPage?: boolean
}

const firstRows = 30

/** Rows that end above this line, in pixels, count as scrolled out. */
const topOfPage = 60

/** The episodes of a season at full height: the parent scrolls. */
export const EpisodeList = observer(({ seasons, episodes, picture, compact, onPage }: Props) => {
  const { series } = seasons
  const [rows, setRows] = useState(() => firstRows + (onPage ? seasons.firstInSight : 0))
  const list = useRef<HTMLDivElement>(null)
  const end = useRef<HTMLDivElement>(null)
  const app = useAppObjects()
  const isDownloadOffered = onPage && canDownloadItem(series, app.catalog.providers)
  const downloadOf = (episode: SeriesEpisode) => {
    const { seasonKey } = seasons
    const item = isDownloadOffered && episodeItem(app, series, episode)
    if (!item || seasonKey === undefined) return undefined
    return { item, start: () => void downloadEpisode(app, series, seasonKey, episode) }
  }
  useLayoutEffect(() => {
    if (!onPage || !list.current) return
    const { children } = list.current
    const isInSight = (row: Element) => row.getBoundingClientRect().bottom > topOfPage
    const first = () => Math.max(0, Array.from(children).findIndex(isInSight))
    if (seasons.firstInSight > 0) children[seasons.firstInSight]?.scrollIntoView()
    // Stores the position only after the viewer has scrolled. Until then, the episode stored before the layout changed
    // is kept, because this page may be too short to show it at the top.
    let last = first()
    const followViewer = () => {
      const now = first()
      if (now !== last) seasons.firstInSight = last = now
    }
    document.addEventListener('scrollend', followViewer, { capture: true })
    return () => document.removeEventListener('scrollend', followViewer, { capture: true })
  }, [seasons, onPage])
  const { comesBackTo } = seasons
  useLayoutEffect(() => {
    const index = episodes.findIndex(({ id }) => id === comesBackTo)
    if (index < 0) return
    if (index >= rows) return setRows(index + firstRows)
    list.current?.children[index]?.scrollIntoView({ block: 'nearest' })
    runInAction(() => (seasons.comesBackTo = undefined))
  }, [seasons, episodes, comesBackTo, rows])
  // Renders long seasons step by step as the viewer scrolls.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end moves when rows are added
  useEffect(() => {
    if (!end.current) return
    const observer = new IntersectionObserver(
      ([entry]) => entry?.isIntersecting && setRows(rows => rows + 50),
    )
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [rows])

  return (
    <div ref={list} className={styles.list} data-compact={compact || undefined}>
      {episodes.slice(0, rows).map((episode, index) => (
        <EpisodeTile
          key={`${episode.id} ${index}`}
          episode={episode}
          title={cleanEpisodeTitle(episode.title, episode.episodeNumber, series.name)}
          index={index}
          picture={picture}
          record={seasons.recordOf(episode)}
          onPlay={() => void seasons.play(index)}
          compact={compact}
          download={downloadOf(episode)}
        />
      ))}
      {rows < episodes.length && <div ref={end} className={styles.end} />}
    </div>
  )
})

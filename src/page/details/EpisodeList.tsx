import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import type { FocusNode } from '../ui/focus'
import styles from './EpisodeList.module.css'
import { EpisodeTile } from './EpisodeTile'
import type { SeriesSeasons } from './SeriesSeasons'

interface Props {
  seasons: SeriesSeasons
  picture: string | undefined
  compact?: boolean
  /** Of the first episode. */
  firstNode?: FocusNode
}

const firstRows = 30

/** The episodes of the season that is shown, as high as they are: whoever scrolls is around them. */
export const EpisodeList = observer(({ seasons, picture, compact, firstNode }: Props) => {
  const { episodes } = seasons
  const [rows, setRows] = useState(firstRows)
  const end = useRef<HTMLDivElement>(null)
  // Long seasons are drawn as the viewer comes near.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the end has moved when there are more rows
  useEffect(() => {
    if (!end.current) return
    const observer = new IntersectionObserver(
      ([entry]) => entry?.isIntersecting && setRows(rows => rows + 50),
    )
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [rows])

  return (
    <div className={styles.list} data-compact={compact || undefined}>
      {episodes.slice(0, rows).map((episode, index) => (
        <EpisodeTile
          key={`${episode.id} ${index}`}
          episode={episode}
          index={index}
          picture={picture}
          record={seasons.recordOf(episode)}
          onPlay={() => void seasons.play(index)}
          node={index === 0 ? firstNode : undefined}
          compact={compact}
        />
      ))}
      {rows < episodes.length && <div ref={end} className={styles.end} />}
    </div>
  )
})

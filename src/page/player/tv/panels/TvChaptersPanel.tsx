/*
 * Shows one season of the queue as a season picker above a list of episode rows. The picker's
 * focus node and the rows' pool are made once per opening, so focus can pass both ways: Down or OK
 * on the picker enters the rows, and Up from the rows returns to it. Changing the season only
 * changes what is listed; playback changes when a row calls `onSelect` with its season and index.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { type EpisodePlace, type EpisodeQueue, seasonEpisodes } from '../../../../core/player/episodes'
import { twoDigits } from '../../../../core/time/playbackTime'
import { ownEpisodeTitle, seasonLabel, sortedSeasonKeys } from '../../../../core/titles/seasons'
import { FocusNode, FocusNodePool, FocusTarget, focusAfterFrame, type KeyPress } from '../../../ui/focus'
import { Icon } from '../../../ui/icons/Icon'
import { PanelRows } from './PanelRows'
import styles from './panels.module.css'

interface Props {
  queue: EpisodeQueue
  isWatched: (episodeId: string) => boolean
  onSelect: (place: EpisodePlace) => void
}

/** Lists the episodes of one season, and lets the viewer change the season. */
export const TvChaptersPanel = observer(({ queue, isWatched, onSelect }: Props) => {
  // Kept in state so that the nodes outlive re-renders. The season keys are also read once, so the
  // picker's order stays fixed while the panel is open.
  const [{ rows, picker, keys }] = useState(() => ({
    rows: new FocusNodePool('ep'),
    picker: new FocusNode('ep_season'),
    keys: sortedSeasonKeys(queue.seasons),
  }))
  // Opens on the season being played. If the queue has no entry for it, the first sorted key is
  // used, or '1' if there are no seasons at all.
  const [seasonKey, chooseSeason] = useState(() =>
    queue.seasons[queue.seasonKey] ? queue.seasonKey : (keys[0] ?? '1'),
  )
  const episodes = seasonEpisodes({ seasons: queue.seasons, seasonKey })
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when it opens
  useEffect(() => {
    // Without episodes no rows are rendered that could take the focus, so the picker must take it.
    if (!episodes.length) focusAfterFrame(picker)
  }, [])

  const at = keys.indexOf(seasonKey)
  const goTo = (index: number) => {
    // An index outside the list gives undefined, so stepping left from the first season or right
    // from the last does nothing.
    const key = keys[index]
    if (key !== undefined) chooseSeason(key)
  }
  const onPickerKey = ({ key, phase }: KeyPress) => {
    if (phase === 'up') return false
    // Repeats count here, so holding Left or Right runs through the seasons.
    if (key === 'left' || key === 'right') goTo(at + (key === 'right' ? 1 : -1))
    else if (key === 'down' || key === 'ok' || key === 'space') {
      // Only the first press enters the rows, not a repeat. The key counts as handled even if the
      // season is empty.
      if (phase === 'down' && episodes.length) rows.nodeAt(0).focus()
    } else return false
    return true
  }
  // The index alone isn't enough: with episode 3 of one season playing, the row at the same index
  // in each other season would be marked too.
  const isCurrent = (index: number) => seasonKey === queue.seasonKey && index === queue.index
  const choices = episodes.map((episode, index) => {
    const selected = isCurrent(index)
    return {
      icon: isWatched(episode.id)
        ? ('watched' as const)
        : selected
          ? ('play' as const)
          : ('playCircleOutline' as const),
      label: `E${twoDigits(episode.episodeNumber)}  ${ownEpisodeTitle(episode, queue.series.name)}`.trim(),
      selected,
      onSelect: () => onSelect({ seasonKey, index }),
    }
  })
  return (
    <>
      <FocusTarget node={picker} className={styles.picker} onKey={onPickerKey}>
        <SeasonArrow name="chevronLeft" isPossible={at > 0} onSelect={() => goTo(at - 1)} />
        <span>{seasonLabel(seasonKey)}</span>
        <SeasonArrow name="chevronRight" isPossible={at + 1 < keys.length} onSelect={() => goTo(at + 1)} />
      </FocusTarget>
      {choices.length ? (
        <PanelRows
          key={seasonKey}
          choices={choices}
          prefix="ep"
          nodes={rows}
          // If the viewer has just changed the season, the focus stays on the season picker.
          first={
            picker.hasFocus
              ? undefined
              : Math.max(
                  0,
                  choices.findIndex(({ selected }) => selected),
                )
          }
          onUp={() => picker.focus()}
        />
      ) : (
        <p className={styles.empty}>Sin episodios</p>
      )}
    </>
  )
})

interface ArrowProps {
  name: 'chevronLeft' | 'chevronRight'
  isPossible: boolean
  onSelect: () => void
}

const SeasonArrow = ({ name, isPossible, onSelect }: ArrowProps) => (
  <div onClick={onSelect} className={isPossible ? undefined : styles.impossible}>
    <Icon name={name} size={20} />
  </div>
)

import { type Ref, useImperativeHandle, useRef } from 'react'
import type { Seasons } from '../../core/player/episodes'
import { seasonChipLabel, sortedSeasonKeys } from '../../core/titles/seasons'
import { FocusNode, FocusTarget, onKeys } from '../ui/focus'
import { curves } from '../ui/motion'
import styles from './TvSeasonChipRow.module.css'

export interface SeasonChips {
  focusSelected(): void
}

interface Props {
  seasons: Seasons
  selected: string
  /** Node of the first chip. The same for every series, so that the screen can always focus it. */
  firstNode: FocusNode
  /** Called as soon as a chip receives the focus, without waiting for OK. */
  onSelect: (season: string) => void
  onLeft: () => void
  /** Called for OK and Down: moves to the episodes. */
  onDown: () => void
  /** Without it, Up moves to whatever is above. */
  onUp?: () => void
  /** For a panel beside a grid. */
  compact?: boolean
  ref?: Ref<SeasonChips>
}

const inTheMiddle = { alignment: 0.5, ms: 160, curve: curves.easeOut }

export const TvSeasonChipRow = ({ seasons, selected, firstNode, compact = false, ref, ...on }: Props) => {
  const keys = sortedSeasonKeys(seasons)
  const ownNodes = useRef(new Map<string, FocusNode>())
  const nodeAt = (index: number): FocusNode => {
    const key = keys[index]
    if (index === 0 || key === undefined) return firstNode
    const label = `${compact ? 'tv_series_chip' : 'tv_sd_chip'}_${key}`
    const node = ownNodes.current.get(key) ?? new FocusNode(label)
    ownNodes.current.set(key, node)
    return node
  }
  useImperativeHandle(ref, () => ({ focusSelected: () => nodeAt(keys.indexOf(selected)).focus() }))

  const enter = (key: string) => {
    if (key !== selected) on.onSelect(key)
    on.onDown()
  }
  return (
    <div className={styles.row} data-compact={compact || undefined}>
      {keys.map((key, index) => (
        <FocusTarget
          key={key}
          node={nodeAt(index)}
          className={styles.chip}
          aria-pressed={key === selected}
          scrollTo={inTheMiddle}
          onSelect={() => on.onSelect(key)}
          onKey={onKeys({
            ok: () => enter(key),
            down: () => enter(key),
            left: index === 0 ? on.onLeft : () => nodeAt(index - 1).focus(),
            right: () => nodeAt(Math.min(index + 1, keys.length - 1)).focus(),
            up: on.onUp,
          })}
          onFocusChange={focused => {
            if (focused && key !== selected) on.onSelect(key)
          }}
        >
          {seasonChipLabel(key)}
        </FocusTarget>
      ))}
    </div>
  )
}

import { useEffect, useRef, useState } from 'react'
import { sleep, systemClock } from '../../core/clock'
import { openPage } from '../ui/routes'
import { windowLayout } from '../window/layout/windowLayout'
import { VideoPlayerScreen } from './phone/VideoPlayerScreen'
import type { PlayerInput, PlayerResult } from './playback/playerInput'
import { TvPlayerScreen } from './tv/TvPlayerScreen'

const longestSaveMs = 2000

/** Resolves when the viewer has left the player, after however many episodes, and the progress is kept. */
export async function openPlayer(input: PlayerInput): Promise<PlayerResult> {
  let tellSaved!: (saved?: Promise<void>) => void
  const saved = new Promise<void>(resolve => {
    tellSaved = resolve
  })
  // Decided once: a window that changes its size goes on playing.
  const { tvLayout } = windowLayout.layout
  const result = await openPage<PlayerResult>(close =>
    tvLayout ? (
      <TvPlayerScreen input={input} onClose={close} onGone={tellSaved} />
    ) : (
      <EpisodeAfterEpisode first={input} onClose={close} onGone={tellSaved} />
    ),
  )
  // A page that could not be drawn tells nothing.
  await Promise.race([saved, sleep(systemClock, longestSaveMs)])
  return result ?? {}
}

interface Props {
  first: PlayerInput
  onClose: () => void
  onGone: (saved: Promise<void> | undefined) => void
}

/** Each episode has a screen of its own, in the same place. */
const EpisodeAfterEpisode = ({ first, onClose, onGone }: Props) => {
  const [{ input, turn }, setCurrent] = useState({ input: first, turn: 0 })
  const saved = useRef<Promise<void>>(undefined)
  // The screen inside goes in the same moment, before or after.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only at the end
  useEffect(() => () => queueMicrotask(() => onGone(saved.current)), [])
  // Also from a sheet that was opened over an earlier episode.
  const onEpisode = (input: PlayerInput) => setCurrent(({ turn }) => ({ input, turn: turn + 1 }))
  return (
    <VideoPlayerScreen
      key={turn}
      input={input}
      onEpisode={onEpisode}
      onClose={onClose}
      onGone={promise => {
        saved.current = promise
      }}
    />
  )
}

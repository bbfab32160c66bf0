import { useState } from 'react'
import { openPage } from '../ui/routes'
import type { PlayerInput } from './screen/playerInput'
import { VideoPlayerScreen } from './screen/VideoPlayerScreen'

/** Resolves when the viewer leaves the player, after however many episodes. */
export const openPlayer = (input: PlayerInput): Promise<void> =>
  openPage<void>(close => <EpisodeAfterEpisode first={input} onClose={close} />)

/** Each episode has a screen of its own, in the same place. */
const EpisodeAfterEpisode = ({ first, onClose }: { first: PlayerInput; onClose: () => void }) => {
  const [{ input, turn }, setCurrent] = useState({ input: first, turn: 0 })
  const onEpisode = (input: PlayerInput) => setCurrent({ input, turn: turn + 1 })
  return <VideoPlayerScreen key={turn} {...{ input, onEpisode, onClose }} />
}

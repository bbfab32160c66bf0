import { sleep, systemClock } from '../../core/clock'
import { openPage } from '../ui/routes'
import { windowLayout } from '../window/layout/windowLayout'
import { VideoPlayerScreen } from './phone/VideoPlayerScreen'
import type { PlayerInput, PlayerResult } from './playback/playerInput'
import { TvPlayerScreen } from './tv/TvPlayerScreen'

const longestSaveMs = 2000

/** Resolves when the viewer has left the player, after however many episodes, and the progress is kept. */
export async function openPlayer(input: PlayerInput): Promise<PlayerResult> {
  let tellSaved!: (saved: Promise<void>) => void
  const saved = new Promise<void>(resolve => {
    tellSaved = resolve
  })
  // Decided once: a window that changes its size goes on playing.
  const { tvLayout } = windowLayout.layout
  const releaseLayout = windowLayout.hold()
  const result = await openPage<PlayerResult>(close =>
    tvLayout ? (
      <TvPlayerScreen input={input} onClose={close} onGone={tellSaved} />
    ) : (
      <VideoPlayerScreen input={input} onClose={close} onGone={tellSaved} />
    ),
  )
  releaseLayout()
  // A page that could not be drawn tells nothing.
  await Promise.race([saved, sleep(systemClock, longestSaveMs)])
  return result ?? {}
}

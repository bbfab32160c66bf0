import { sleep, systemClock } from '../../core/clock'
import { openPage } from '../ui/routes'
import { windowLayout } from '../window/layout/windowLayout'
import { VideoPlayerScreen } from './phone/VideoPlayerScreen'
import type { PlayerInput, PlayerResult } from './playback/playerInput'
import { TvPlayerScreen } from './tv/TvPlayerScreen'

const longestSaveMs = 2000

/**
 * Opens the full-screen player for the current layout. Resolves when the viewer has left it, after any number of
 * episodes, and the progress is saved.
 */
export async function openPlayer(input: PlayerInput): Promise<PlayerResult> {
  let tellSaved!: (saved: Promise<void>) => void
  const saved = new Promise<void>(resolve => {
    tellSaved = resolve
  })
  // The layout stays the same until the player closes, so that resizing the window doesn't interrupt playback.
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
  // Limits the wait, because `saved` never resolves if the page failed to render.
  await Promise.race([saved, sleep(systemClock, longestSaveMs)])
  return result ?? {}
}

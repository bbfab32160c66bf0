import type { KeyPress } from '../../ui/focus'
import type { VideoPlayerState } from './VideoPlayerState'

/** Handles a key press in the player. Returns whether the key was used. */
export function handlePlayerKey(player: VideoPlayerState, { key, phase, event }: KeyPress): boolean {
  // Tab moves the focus to the controls, so they have to be visible.
  if (phase !== 'up' && event.key === 'Tab') player.controls.showControls()
  const action = phase === 'down' && key && actionFor(player, key)
  if (action) action()
  return Boolean(action)
}

function actionFor(player: VideoPlayerState, key: NonNullable<KeyPress['key']>): (() => void) | undefined {
  const { run, playback, seekSteps, zapping, controls, input } = player
  // Also shows the controls, so that the viewer sees the position and the other options.
  const andShow = (act: () => unknown) => () => {
    controls.showControls()
    void act()
  }
  const step = (forward: boolean) => () =>
    input.isLive ? zapping.zapBy(forward) : seekSteps.addSeekStep(forward)
  switch (key) {
    case 'playPause':
      return andShow(() => playback.togglePlayPause())
    case 'play':
      return andShow(() => playback.play())
    case 'pause':
    case 'stop':
      return andShow(() => playback.player?.pause())
    case 'fastForward':
      return () => seekSteps.addSeekStep(true)
    case 'rewind':
      return () => seekSteps.addSeekStep(false)
    case 'fullScreen':
      return () => run.fullScreen.toggle()
    // Closes the channel list if it is open. Otherwise, Back is left to the page, which closes the player.
    case 'back':
      return zapping.isListOpen ? () => zapping.closeChannelList() : undefined
  }
  if (zapping.isListOpen) return undefined
  switch (key) {
    case 'ok':
    case 'space':
      return andShow(() => playback.togglePlayPause())
    case 'right':
    case 'left':
      return step(key === 'right')
    case 'down':
      return zapping.zapList ? () => zapping.openChannelList() : () => controls.showControls()
    case 'up':
      return () => controls.showControls()
    default:
      return undefined
  }
}

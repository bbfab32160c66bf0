import type { KeyPress } from '../../ui/focus'
import type { VideoPlayerState } from './VideoPlayerState'

export const arrows: readonly (KeyPress['key'] | undefined)[] = ['up', 'down', 'left', 'right']

/** What the keys of a remote or keyboard do that no control has used. Answers whether the key was used. */
export function handlePlayerKey(player: VideoPlayerState, { key, phase }: KeyPress): boolean {
  const action = phase === 'down' && key && actionFor(player, key)
  if (action) action()
  return Boolean(action)
}

function actionFor(player: VideoPlayerState, key: NonNullable<KeyPress['key']>): (() => void) | undefined {
  const { playback, seekSteps, zapping, controls, input } = player
  const step = (forward: boolean) => () =>
    input.isLive ? zapping.zapBy(forward) : seekSteps.addSeekStep(forward)
  switch (key) {
    case 'playPause':
      return () => void playback.togglePlayPause()
    case 'play':
      return () => void playback.play()
    case 'pause':
    case 'stop':
      return () => void playback.player?.pause()
    case 'fastForward':
      return () => seekSteps.addSeekStep(true)
    case 'rewind':
      return () => seekSteps.addSeekStep(false)
  }
  if (zapping.isListOpen) return undefined
  // There the arrows lead from control to control.
  const isMoving = player.isTvLayout && player.areControlsShown
  switch (key) {
    case 'ok':
    case 'space':
      return () => void playback.togglePlayPause()
    case 'right':
    case 'left':
      return isMoving ? undefined : step(key === 'right')
    case 'down':
      if (isMoving) return undefined
      return zapping.zapList ? () => zapping.openChannelList() : () => controls.showControls()
    case 'up':
      return isMoving ? undefined : () => controls.showControls()
    default:
      return undefined
  }
}

/** On the TV, Back first puts away what lies over the picture. False: the page may close. */
export function handlePlayerBack({
  zapping,
  controls,
  isTvLayout,
  areControlsShown,
}: VideoPlayerState): boolean {
  if (!isTvLayout) return false
  if (zapping.isListOpen) zapping.closeChannelList()
  else if (areControlsShown) controls.hideControls()
  else return false
  return true
}

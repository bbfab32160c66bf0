import type { KeyPress, RemoteKey } from '../../ui/focus'
import { windowLayout } from '../../window/layout'
import type { TvPlayerState } from './TvPlayerState'

/**
 * Handles the remote's keys in the player, except those used by an open panel. Only these repeat while held: Left and
 * Right on the seek bar, Rewind, Fast Forward and the channel keys.
 */
export function handleTvPlayerKey(player: TvPlayerState, { key, phase, byMouse }: KeyPress): boolean {
  // Escape isn't handled here: the focus system then sends it again as Back.
  if (!key || key === 'escape') return false
  if (phase === 'up') {
    if (key === 'left' || key === 'right') player.seeking.endScrub()
    return false
  }
  const isHeld = phase === 'repeat'
  const { nextEpisode, panel, playback, controls } = player
  if (handleMediaKey(player, key, isHeld)) {
    controls.showControls()
    return true
  }
  if (nextEpisode.countdown !== undefined) {
    if (!isHeld) answerCountdown(player, key)
    return true
  }
  // A second OK on the countdown, or one that comes just too late for it, would pause the new episode.
  if (isOk(key) && player.run.hasJustChangedEpisode()) return true
  if (key === 'back') {
    if (!isHeld) goBack(player, byMouse)
    return true
  }
  if (panel !== 'none') return false
  if (playback.errorText) {
    if (!isHeld) handleKeyOnError(player, key)
    return true
  }
  const isUsed = controls.isVisible ? handleControlKey(player, key, isHeld) : wake(player, key, isHeld)
  if (isUsed) controls.showControls()
  return isUsed
}

const isOk = (key: RemoteKey) => key === 'ok' || key === 'space'

function handleMediaKey(player: TvPlayerState, key: RemoteKey, isHeld: boolean): boolean {
  const { playback, seeking, zone } = player
  const once = (action: () => unknown) => {
    if (!isHeld) void action()
    return true
  }
  const seekBy = (seconds: number) => {
    seeking.endScrub()
    seeking.seekBy(seconds)
    return true
  }
  switch (key) {
    case 'playPause':
      return once(() => playback.togglePlayPause())
    case 'play':
      return once(() => playback.play())
    case 'pause':
    case 'stop':
      return once(() => playback.player?.pause())
    case 'mute':
      return once(() => player.toggleMute())
    case 'fullScreen':
      return once(() => player.run.fullScreen.toggle())
    case 'fastForward':
      return seekBy(zone === 'seekBar' ? 300 : 30)
    case 'rewind':
      return seekBy(zone === 'seekBar' ? -300 : -10)
    case 'channelUp':
    case 'channelDown':
      player.zapBy(key === 'channelUp', isHeld)
      return true
    default:
      return false
  }
}

function answerCountdown(player: TvPlayerState, key: RemoteKey) {
  if (isOk(key)) player.run.playNextEpisode()
  else if (key === 'back') {
    player.nextEpisode.cancelNextEpisodeCountdown()
    player.controls.showControls()
  }
}

/**
 * Takes one step back: closes the panel, else hides the controls, else leaves the player. Except on TVs, the mouse's
 * back button doesn't hide the controls, because the slightest movement of the mouse would show them again.
 */
function goBack(player: TvPlayerState, byMouse = false) {
  if (player.panel !== 'none') player.closePanel()
  else if (player.areControlsShown && (!byMouse || windowLayout.isTvDevice)) player.hideControls()
  else player.exit()
}

function handleKeyOnError(player: TvPlayerState, key: RemoteKey) {
  if (isOk(key)) {
    if (player.isHelpFocused) player.openHelp()
    else player.retry()
  } else {
    player.focusHelp(key === 'right')
    if (key === 'up' || key === 'down') player.zapBy(key === 'up')
  }
}

function wake(player: TvPlayerState, key: RemoteKey, isHeld: boolean): boolean {
  if (!isHeld && (key === 'up' || key === 'down')) player.zapBy(key === 'up')
  return true
}

function handleControlKey(player: TvPlayerState, key: RemoteKey, isHeld: boolean): boolean {
  const { zone, seeking } = player
  if (zone === 'seekBar' && (key === 'left' || key === 'right')) {
    seeking.scrub(key === 'right', isHeld)
    return true
  }
  const isKnown = isOk(key) || key === 'left' || key === 'right' || key === 'up' || key === 'down'
  if (isHeld || !isKnown) return isKnown
  if (zone === 'seekBar') {
    if (isOk(key)) void seeking.commit()
    if (key !== 'up') player.moveTo('controls')
  } else if (key === 'left' || key === 'right') player.moveAlongButtons(key === 'right' ? 1 : -1)
  else if (isOk(key)) player.pressFocused()
  else if (player.input.isLive) player.zapBy(key === 'up')
  else if (key === 'up') player.moveTo('seekBar')
  return true
}

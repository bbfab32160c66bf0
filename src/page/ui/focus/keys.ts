/** What the keys of a remote mean. On a keyboard: Enter is OK, Backspace is Back, M is Menu, F3 is Search. */
export type RemoteKey =
  | 'ok'
  | 'space'
  | 'up'
  | 'down'
  | 'left'
  | 'right'
  | 'back'
  | 'escape'
  | 'menu'
  | 'search'
  | 'playPause'
  | 'play'
  | 'pause'
  | 'stop'
  | 'rewind'
  | 'fastForward'
  | 'nextTrack'
  | 'previousTrack'
  | 'channelUp'
  | 'channelDown'
  | 'mute'

export interface KeyPress {
  /** Undefined for keys that a remote doesn't have: look at `event` for those. */
  key: RemoteKey | undefined
  phase: 'down' | 'repeat' | 'up'
  event: KeyboardEvent
}

/** Answers whether the key was used up. An unused key goes on to the element around, at last to the scope. */
export type KeyHandler = (press: KeyPress) => boolean

const remoteKeys: Record<string, RemoteKey> = {
  Enter: 'ok',
  Select: 'ok',
  ' ': 'space',
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
  Backspace: 'back',
  BrowserBack: 'back',
  GoBack: 'back',
  Escape: 'escape',
  ContextMenu: 'menu',
  m: 'menu',
  M: 'menu',
  BrowserSearch: 'search',
  MicrophoneToggle: 'search',
  F3: 'search',
  MediaPlayPause: 'playPause',
  MediaPlay: 'play',
  MediaPause: 'pause',
  MediaStop: 'stop',
  MediaRewind: 'rewind',
  MediaFastForward: 'fastForward',
  MediaTrackNext: 'nextTrack',
  MediaTrackPrevious: 'previousTrack',
  ChannelUp: 'channelUp',
  ChannelDown: 'channelDown',
  PageUp: 'channelUp',
  PageDown: 'channelDown',
  AudioVolumeMute: 'mute',
  VolumeMute: 'mute',
}

export function keyPressOf(event: KeyboardEvent): KeyPress {
  const phase = event.type === 'keyup' ? 'up' : event.repeat ? 'repeat' : 'down'
  return { key: remoteKeys[event.key], phase, event }
}

export type KeyActions = { [key in RemoteKey]?: (() => void) | undefined }

/**
 * A handler from a table: keys with an action run it once when they go down and are used up,
 * all other keys pass. With `repeats` a held key goes on acting.
 */
export function onKeys(actions: KeyActions, { repeats = false } = {}): KeyHandler {
  return ({ key, phase }) => {
    const action = key && actions[key]
    if (!action || phase === 'up' || (phase === 'repeat' && !repeats)) return false
    action()
    return true
  }
}

/** Asks one handler after the other until one uses the key up. */
export function firstHandler(...handlers: (KeyHandler | undefined)[]): KeyHandler {
  return press => handlers.some(handler => handler?.(press))
}

const textInputTypes = new Set(['text', 'search', 'url', 'email', 'password', 'tel', 'number'])

export function isTextField(element: Element | null): element is HTMLInputElement | HTMLTextAreaElement {
  if (element instanceof HTMLInputElement) return textInputTypes.has(element.type)
  return (
    element instanceof HTMLTextAreaElement || (element instanceof HTMLElement && element.isContentEditable)
  )
}

/** While typing, a text field keeps the keys that it needs itself; Up, Down, Enter and Escape still steer. */
export function isKeyForTyping({ key, event }: KeyPress, field: Element | null): boolean {
  if (!isTextField(field)) return false
  if (event.isComposing || event.key.length === 1 || event.key === 'Backspace' || event.key === 'Delete')
    return true
  if (field instanceof HTMLTextAreaElement && (key === 'ok' || key === 'up' || key === 'down')) return true
  if (key !== 'left' && key !== 'right') return false
  // At the end of the text an arrow leads out of the field, as it does on a TV.
  const { selectionStart, selectionEnd, value } = field
  if (selectionStart === null || selectionStart !== selectionEnd) return true
  return key === 'left' ? selectionStart > 0 : selectionStart < value.length
}

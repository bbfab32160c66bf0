/*
 * Works out which buttons the control bar has, how each looks and whether it can be used.
 * `controlButtons` takes the list of actions from the kind of playback, then asks `lookOf` and
 * `missingFor` about each one. Nothing is stored here: the buttons are computed from the player's
 * current state on each call. `nextRate` stands apart and steps through the playback speeds.
 */
import type { IconName } from '../../ui/icons/icons'
import type { PlayerRun } from '../playback/PlayerRun'
import type { ScreenLevels } from '../playback/ScreenLevels'
import type { TrackChoice } from './TrackChoice'

/** What the buttons of the TV player's control bar do. */
export type TvPlayerAction =
  | 'playPause'
  | 'seekBack'
  | 'seekFwd'
  | 'channelPrev'
  | 'channelNext'
  | 'nextEpisode'
  | 'channels'
  | 'groups'
  | 'audio'
  | 'subtitles'
  | 'chapters'
  | 'speed'
  | 'videoFit'
  | 'wholeScreen'
  | 'mute'
  | 'exit'

/** A button of the control bar. The screen draws the cursor itself, so buttons never have the focus. */
export interface TvControlButton {
  action: TvPlayerAction
  icon: IconName
  label: string
  enabled: boolean
  primary: boolean
}

/** The parts of the player that its buttons depend on. */
interface Controlled {
  readonly run: PlayerRun
  readonly tracks: TrackChoice
  readonly levels: ScreenLevels
}

/**
 * The order of the returned actions is the order of the buttons. An episode queue is checked
 * first, then other recorded content, and what remains is live, which gets no seek, track or speed
 * buttons.
 */
function actionsOf({ input, zapping, hasDesk }: PlayerRun): readonly TvPlayerAction[] {
  const picture: TvPlayerAction[] = hasDesk ? ['videoFit', 'wholeScreen'] : ['videoFit']
  const film: TvPlayerAction[] = ['audio', 'subtitles', 'speed', ...picture, 'mute', 'exit']
  if (input.episodeQueue) return ['seekBack', 'playPause', 'seekFwd', 'chapters', 'nextEpisode', ...film]
  if (!input.isLive) return ['seekBack', 'playPause', 'seekFwd', ...film]
  const { zapList } = zapping
  // The groups come from the input's list, while the channel buttons depend on the list held by
  // `zapping`, so either can appear without the other.
  const groups: TvPlayerAction[] = input.zapList?.favoriteGroups?.length ? ['groups'] : []
  return zapList
    ? ['channelPrev', 'channels', ...groups, 'playPause', 'channelNext', ...picture, 'mute', 'exit']
    : [...groups, 'playPause', ...picture, 'mute', 'exit']
}

/**
 * The look of each action in its resting state. The `Record` type makes the compiler demand an
 * entry for every new action.
 */
const looks: Record<TvPlayerAction, [IconName, string]> = {
  playPause: ['play', 'Play'],
  seekBack: ['back10', '−10s'],
  seekFwd: ['forward10', '+10s'],
  channelPrev: ['previous', 'Anterior'],
  channelNext: ['next', 'Siguiente'],
  nextEpisode: ['next', 'Sig. cap.'],
  channels: ['list', 'Canales'],
  groups: ['favoriteGroups', 'Grupos'],
  audio: ['audio', 'Audio'],
  subtitles: ['closedCaptions', 'Subtítulos'],
  chapters: ['playlist', 'Capítulos'],
  speed: ['speed', 'Velocidad'],
  videoFit: ['fitScreen', 'Pantalla comp.'],
  wholeScreen: ['fullscreen', 'Ampliar'],
  mute: ['volume', 'Silencio'],
  exit: ['signOut', 'Salir'],
}

/**
 * Buttons that switch something show what the next press will do, for example 'Pausa' while
 * playing. An action whose condition doesn't hold falls through to `looks`.
 */
function lookOf(action: TvPlayerAction, { run, levels }: Controlled): [IconName, string] {
  if (action === 'playPause' && run.playback.snapshot.playing) return ['pause', 'Pausa']
  if (action === 'mute' && levels.isSilent) return ['muted', 'Activar']
  if (action === 'videoFit' && run.isFilled) return ['aspect', 'Formato orig.']
  if (action === 'wholeScreen' && run.fullScreen.isOn) return ['leaveFullscreen', 'Ventana']
  return looks[action]
}

export const controlButtons = (player: Controlled): TvControlButton[] =>
  actionsOf(player.run).map(action => {
    const [icon, label] = lookOf(action, player)
    const enabled = missingFor(action, player) === undefined
    return { action, icon, label, enabled, primary: action === 'playPause' }
  })

/** Explains why a button is disabled; undefined if it isn't. */
export function missingFor(action: TvPlayerAction, { tracks, run }: Controlled) {
  // One audio track leaves nothing to choose, so two are needed. A single subtitle track is
  // enough, because turning it off is the other choice.
  if (action === 'audio' && tracks.audio.length < 2) return 'No hay más pistas de audio'
  if (action === 'subtitles' && !tracks.subtitles.length) return 'No hay subtítulos'
  if (action === 'nextEpisode' && !run.nextEpisode.hasNextEpisode) return 'Es el último capítulo'
  return undefined
}

const rates = [0.5, 0.75, 1, 1.25, 1.5, 2]

/**
 * Matches within 0.01 to allow for rounding, then takes the following rate. 1 is at index 2, so
 * the result is 1.25; 2 is at index 5, and 6 % 6 wraps to 0.5. An unlisted rate such as 1.1 gives
 * -1 and also leads to 0.5. The remainder keeps the index within the list.
 */
export const nextRate = (rate: number): number =>
  rates[(rates.findIndex(each => Math.abs(each - rate) <= 0.01) + 1) % rates.length]!

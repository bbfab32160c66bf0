import type { IconName } from '../../ui/icons/icons'
import type { Control } from './ControlButton'
import type { ControlEmphasis } from './controlLooks'
import {
  openAudioSheet,
  openEpisodeList,
  openSleepTimerSheet,
  openSpeedSheet,
  openSubtitleSheet,
} from './optionSheets'
import { rateText } from './rates'
import type { VideoPlayerState } from './VideoPlayerState'

/* The player's controls around the play button. Most of their labels are Spanish even if the app is in English. */

const control = (
  [name, icon, label]: [string, IconName, string],
  emphasis: ControlEmphasis,
  onSelect: () => unknown,
  look: Pick<Control, 'active' | 'value' | 'color'> = {},
): Control => ({ name, icon, label, emphasis, onSelect: () => void onSelect(), ...look })

const active = { active: true }

export function leftControls(player: VideoPlayerState, onClose: () => void): Control[] {
  const { input, zapping } = player
  const tracks = input.isLive ? 'tertiary' : 'primary'
  return [
    control(['close', 'close', 'Cerrar'], 'primary', onClose),
    ...(input.episodeQueue
      ? [control(['episodes', 'playlist', 'Capítulos'], 'primary', () => openEpisodeList(player), active)]
      : []),
    ...(zapping.zapList
      ? [
          control(
            ['channels', 'list', 'Lista de canales'],
            'primary',
            () => zapping.openChannelList(),
            active,
          ),
        ]
      : []),
    control(['audio', 'audio', 'Audio'], tracks, () => openAudioSheet(player)),
    control(['subtitles', 'closedCaptions', 'Subtítulos'], tracks, () => openSubtitleSheet(player)),
  ]
}

export function centreControls(player: VideoPlayerState): { before: Control[]; after: Control[] } {
  const { input, nextEpisode } = player
  const { isLive, episodeQueue } = input
  const restart = () =>
    control(['restart', 'replay', 'Reiniciar'], episodeQueue ? 'secondary' : 'primary', () =>
      player.run.restartFromBeginning(),
    )
  const next = () =>
    control(['next', 'next', 'Siguiente episodio'], 'primary', () => player.run.playNextEpisode(), active)
  const mute = control(
    player.levels.isSilent ? ['mute', 'muted', 'Activar sonido'] : ['mute', 'volume', 'Silenciar'],
    isLive ? 'primary' : 'secondary',
    () => player.levels.toggleSound(),
    { color: player.levels.isSilent ? 'var(--live)' : undefined },
  )
  return {
    before: isLive ? [] : [restart()],
    after: nextEpisode.hasNextEpisode ? [next(), mute] : [mute],
  }
}

export function rightControls(player: VideoPlayerState, isCompact: boolean): Control[] {
  const { input, playback, run } = player
  const wholeScreen = control(
    run.fullScreen.isOn
      ? ['whole_screen', 'leaveFullscreen', 'Salir de pantalla completa']
      : ['whole_screen', 'fullscreen', 'Pantalla completa'],
    'tertiary',
    () => run.fullScreen.toggle(),
    { active: run.fullScreen.isOn },
  )
  const ofDesk = run.hasDesk ? [wholeScreen] : []
  if (input.isLive) return ofDesk
  return [
    control(['speed', 'speed', player.speedLabel], 'primary', () => openSpeedSheet(player), {
      value: isCompact ? undefined : rateText(playback.rate),
    }),
    control(['sleep_timer', 'sleepTimer', run.sleepTimer.label], 'secondary', () =>
      openSleepTimerSheet(player),
    ),
    ...(player.canUsePictureInPicture
      ? [
          control(
            ['pip', 'pictureInPicture', 'Picture in Picture'],
            'secondary',
            () => player.togglePictureInPicture(),
            { active: player.isPictureInPicture },
          ),
        ]
      : []),
    control(['fill', 'fitScreen', 'Modo pantalla'], 'tertiary', () => run.toggleFill()),
    ...ofDesk,
  ]
}

import { observer } from 'mobx-react-lite'
import { type PointerEvent, useEffect, useState } from 'react'
import { formatTvPlaybackTime, twoDigits } from '../../../core/time/playbackTime'
import { seasonChipLabel } from '../../../core/titles/seasons'
import { Icon } from '../../ui/icons/Icon'
import styles from './TvPlayerOverlay.module.css'
import type { TvPlayerState } from './TvPlayerState'
import type { TvControlButton } from './tvControls'

interface Props {
  player: TvPlayerState
}

/**
 * Title, seek bar and controls over the picture. Each part is an observer, so that it only rerenders for its own data.
 */
export const TvPlayerOverlay = observer(({ player }: Props) => (
  <div
    className={styles.overlay}
    data-shown={player.areControlsShown || undefined}
    onWheel={event => player.levels.turnVolume(event)}
  >
    <div className={styles.topShade} data-deep={hasSeasonStrip(player) || undefined} />
    <div className={styles.bottomShade} />
    <TvPlayerTopBar player={player} />
    <TvSeekBar player={player} />
    <TvControlBar player={player} />
  </div>
))

const hasSeasonStrip = ({ episodes }: TvPlayerState) => episodes.length >= 2

const TvPlayerTopBar = observer(({ player }: Props) => {
  const { playback, input } = player
  return (
    <header className={styles.topBar}>
      <div className={styles.heading}>
        <div className={styles.exit} onClick={() => player.exit()}>
          <Icon name="backSmall" size={14} />
          Salir
        </div>
        {input.isLive && <TvLiveBadge />}
        <div className={styles.titles}>
          <h1 className={styles.title}>{playback.title}</h1>
          <InfoChips player={player} />
        </div>
        {!input.isLive && playback.rate !== 1 && <span className={styles.speed}>{playback.rate}x</span>}
        <ClockText />
      </div>
      {hasSeasonStrip(player) && <TvSeasonStrip player={player} />}
    </header>
  )
})

const InfoChips = observer(({ player }: Props) => {
  const chips = infoChips(player)
  return (
    chips.length > 0 && (
      <div className={styles.chips}>
        {chips.map(text => (
          <span key={text} className={styles.chip}>
            {text}
          </span>
        ))}
      </div>
    )
  )
})

function infoChips({ input, playback }: TvPlayerState): string[] {
  if (input.isLive) return []
  const { episodeQueue: queue } = input
  const minutes = Math.floor(playback.snapshot.durationMs / 60_000)
  const hours = Math.floor(minutes / 60)
  return [
    ...(queue ? [`${seasonChipLabel(queue.seasonKey)} · Ep ${queue.index + 1}`] : []),
    ...(minutes > 0 ? [hours ? `${hours}h ${minutes % 60}m` : `${minutes}m`] : []),
  ]
}

const TvLiveBadge = () => (
  <span className={styles.live}>
    <i />
    EN DIRECTO
  </span>
)

const clockText = (now = new Date()) => `${twoDigits(now.getHours())}:${twoDigits(now.getMinutes())}`

const ClockText = () => {
  const [text, setText] = useState(clockText)
  useEffect(() => {
    const timer = setInterval(() => setText(clockText()), 1000)
    return () => clearInterval(timer)
  }, [])
  return <time className={styles.clock}>{text}</time>
}

const mostSegments = 24

const TvSeasonStrip = observer(({ player }: Props) => {
  const { episodes, input } = player
  return (
    <div className={styles.season}>
      <p>TEMPORADA · {episodes.length} episodios</p>
      <div className={styles.segments}>
        {episodes.slice(0, mostSegments).map((episode, index) => (
          <i
            key={index}
            data-current={index === input.episodeQueue?.index || undefined}
            data-watched={player.isWatched(episode.id) || undefined}
          />
        ))}
      </div>
    </div>
  )
})

const TvSeekBar = observer(({ player }: Props) => {
  const { seeking, playback, zone } = player
  if (!seeking.isPossible) return null
  const { positionMs, durationMs } = playback.snapshot
  const { targetMs } = seeking
  // The duration is 0 until the film has started.
  const share = Math.min(1, Math.max(0, (targetMs ?? positionMs) / (durationMs || 1)))
  const seekTo = ({ clientX, currentTarget }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    seeking.seekTo(((clientX - left) / width) * durationMs)
    player.controls.showControls()
  }
  const isFocused = zone === 'seekBar'
  return (
    <div
      className={styles.seekBar}
      data-focused={isFocused || undefined}
      data-scrubbing={targetMs !== undefined || undefined}
    >
      <div
        className={styles.trackArea}
        onPointerDown={event => {
          if (event.button !== 0) return
          event.currentTarget.setPointerCapture(event.pointerId)
          seekTo(event)
        }}
        onPointerMove={event => event.currentTarget.hasPointerCapture(event.pointerId) && seekTo(event)}
        role="slider"
        aria-label="Posición"
        aria-valuenow={Math.round(share * 100)}
      >
        <div className={styles.track}>
          <div className={styles.played} style={{ width: `${share * 100}%` }} />
          {isFocused && <div className={styles.thumb} style={{ left: `${share * 100}%` }} />}
        </div>
      </div>
      <div className={styles.times}>
        <span className={styles.position}>{formatTvPlaybackTime(positionMs / 1000)}</span>
        {targetMs !== undefined && (
          <span className={styles.target}>
            <Icon name="forward" size={11} />
            {formatTvPlaybackTime(targetMs / 1000)}
          </span>
        )}
        <span className={styles.duration}>{formatTvPlaybackTime(durationMs / 1000)}</span>
      </div>
      <p className={styles.hint}>
        {'◀ ▶  mantén para acelerar  ·  ⏪⏩ ±5 min  ·  OK confirmar  ·  ▼ controles'}
      </p>
    </div>
  )
})

const TvControlBar = observer(({ player }: Props) => {
  // Hides the cursor while an open panel or the card for the next episode handles OK.
  const isCovered = player.panel !== 'none' || player.nextEpisode.countdown !== undefined
  const hasCursor = player.zone === 'controls' && !isCovered
  return (
    <div className={styles.controls}>
      {player.buttons.map((button, index) => (
        <Control
          key={button.action}
          button={button}
          isFocused={hasCursor && index === player.focusedButton}
          onSelect={() => {
            player.controls.showControls()
            player.press(button.action)
          }}
        />
      ))}
    </div>
  )
})

interface ControlProps {
  button: TvControlButton
  isFocused: boolean
  onSelect: () => void
}

const Control = ({ button, isFocused, onSelect }: ControlProps) => (
  <div
    className={styles.control}
    role="button"
    aria-disabled={!button.enabled || undefined}
    data-action={button.action}
    data-primary={button.primary || undefined}
    data-focused={isFocused || undefined}
    onClick={button.enabled ? onSelect : undefined}
  >
    <span className={styles.disc}>
      <Icon name={button.icon} size={button.primary ? 30 : 22} />
    </span>
    <span className={styles.label}>{button.label}</span>
  </div>
)

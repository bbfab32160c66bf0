import { observer } from 'mobx-react-lite'
import { Icon } from '../../ui/icons/Icon'
import { ProgressRing } from '../../ui/states/ProgressRing'
import styles from './overlays.module.css'
import { countdownSeconds, type TvPlayerState } from './TvPlayerState'

export const TvPlayerLoading = () => (
  <div className={styles.loading}>
    <ProgressRing size={40} color="var(--accent)" />
    Cargando…
  </div>
)

interface ErrorProps {
  player: TvPlayerState
  text: string
}

/** Replaces the controls after an error. OK retries, unless the cursor is on the help button. */
export const TvPlaybackErrorOverlay = observer(({ player, text }: ErrorProps) => (
  <div className={styles.error} role="alert">
    <Icon
      name={player.playback.account.text ? 'playDisabled' : 'badSignal'}
      size={56}
      color="rgb(255 255 255 / 38%)"
    />
    <p className={styles.failed}>{player.playback.title}</p>
    <h1>No se pudo reproducir el contenido</h1>
    <p>{text}</p>
    <div className={styles.answers}>
      <div role="button" data-cursor={!player.isHelpFocused || undefined} onClick={() => player.retry()}>
        <Icon name="refresh" size={18} />
        Reintentar
      </div>
      {player.playback.hasFailedOften && (
        <div role="button" data-cursor={player.isHelpFocused || undefined} onClick={() => player.openHelp()}>
          <Icon name="security" size={18} />
          ¿Tu operador limita la señal? Ver solución
        </div>
      )}
    </div>
    <p className={styles.ways}>{player.zapping.zapList && '▲ ▼  otro canal  ·  '}← salir</p>
  </div>
))

interface CardProps {
  player: TvPlayerState
  secondsLeft: number
}

export const TvNextEpisodeCard = observer(({ player, secondsLeft }: CardProps) => (
  <div className={styles.next} role="dialog" aria-label="A continuación">
    <p className={styles.nextHead}>
      <Icon name="next" size={13} />A CONTINUACIÓN
    </p>
    <h2>{player.nextTitle}</h2>
    <div className={styles.bar}>
      <div style={{ width: `${(1 - secondsLeft / countdownSeconds) * 100}%` }} />
    </div>
    <div className={styles.nextFoot}>
      <strong>{secondsLeft}s</strong>
      <span className={styles.now} onClick={() => player.run.playNextEpisode()}>
        <Icon name="play" size={13} />
        OK ver ya
      </span>
      <span className={styles.cancel} onClick={() => player.nextEpisode.cancelNextEpisodeCountdown()}>
        ← cancelar
      </span>
    </div>
  </div>
))

import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { bilingual } from '../../window/language'
import { LevelIndicator } from '../playback/LevelIndicator'
import styles from './notices.module.css'
import type { VideoPlayerState } from './VideoPlayerState'

/** Small cards that confirm gestures, and the countdown to the next episode. */
export const PlayerNotices = observer(({ player }: { player: VideoPlayerState }) => {
  const { levels, seekSteps, zapping, nextEpisode } = player
  return (
    <>
      {nextEpisode.countdown !== undefined && (
        <NextEpisodeCard
          seconds={nextEpisode.countdown}
          onClose={() => nextEpisode.cancelNextEpisodeCountdown()}
        />
      )}
      <LevelIndicator levels={levels} level="brightness" />
      <LevelIndicator levels={levels} level="volume" />
      {seekSteps.pendingSeconds !== 0 && <SeekFeedback seconds={seekSteps.pendingSeconds} />}
      {zapping.banner && <ChannelBanner {...zapping.banner} />}
    </>
  )
})

const NextEpisodeCard = ({ seconds, onClose }: { seconds: number; onClose: () => void }) => (
  <div className={styles.nextEpisode}>
    <div className={styles.card}>
      <p>{bilingual('Siguiente episodio en', 'Next episode in')}</p>
      <strong>{seconds}</strong>
      <FocusTarget label="player_stay" className={styles.close} onSelect={onClose}>
        {bilingual('Cerrar', 'Close')}
      </FocusTarget>
    </div>
  </div>
)

const SeekFeedback = ({ seconds }: { seconds: number }) => {
  const steps = Math.abs(seconds) / 10
  return (
    <div className={styles.seek}>
      <SeekStepIndicator forward={false} dimmed={seconds > 0} />
      <div className={styles.seekPill}>
        <strong>
          {seconds > 0 ? '+' : '-'}
          {Math.abs(seconds)}s
        </strong>
        {steps === 1 ? bilingual('1 toque', '1 tap') : `${steps} ${bilingual('toques', 'taps')}`}
      </div>
      <SeekStepIndicator forward dimmed={seconds < 0} />
    </div>
  )
}

const SeekStepIndicator = ({ forward, dimmed }: { forward: boolean; dimmed: boolean }) => (
  <div className={styles.step} data-dimmed={dimmed || undefined}>
    <Icon name={forward ? 'expand' : 'collapse'} size={36} />
    {forward ? '+10s' : '-10s'}
  </div>
)

const ChannelBanner = ({ name, forward }: { name: string; forward: boolean }) => (
  <div className={styles.banner}>
    <Icon name={forward ? 'next' : 'previous'} size={48} color="var(--accent)" />
    <p>{name}</p>
  </div>
)

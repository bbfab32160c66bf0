import { observer } from 'mobx-react-lite'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { useAppObjects } from '../../window/AppObjects'
import { bilingual } from '../../window/language'
import { windowLayout } from '../../window/layout/windowLayout'
import { openAccessInfoSheet } from '../AccessInfoSheet'
import { ControlButton } from './ControlButton'
import { isCompactControls } from './controlLooks'
import styles from './stateViews.module.css'
import type { VideoPlayerState } from './VideoPlayerState'

interface Props {
  player: VideoPlayerState
  onClose: () => void
}

/** Close button of the loading and error views, because desktop windows have no Back gesture. */
const CloseButton = observer(({ player, onClose }: Props) => {
  if (player.areControlsShown) return null
  const isCompact = isCompactControls(windowLayout.width, windowLayout.height)
  return (
    <div className={`${styles.close} ${isCompact ? styles.compact : ''}`}>
      <ControlButton
        name="close"
        icon="close"
        label="Cerrar"
        emphasis="primary"
        isCompact={isCompact}
        onSelect={onClose}
      />
    </div>
  )
})

export const LoadingView = observer((props: Props) => (
  <div className={styles.loading}>
    {!props.player.zapping.banner && <ProgressRing size={44} color="var(--accent)" />}
    <CloseButton {...props} />
  </div>
))

/** Shown over the frozen picture while the stream is buffering. */
export const BufferingRing = () => (
  <div className={styles.buffering}>
    <ProgressRing size={44} color="var(--accent)" />
  </div>
)

export const ErrorView = observer(({ player, text, onClose }: Props & { text: string }) => {
  const app = useAppObjects()
  const { playback, zapping } = player
  return (
    <div className={styles.error}>
      <div className={styles.message}>
        <StateMessage
          error
          icon="playCircle"
          title={playback.title}
          text={text}
          action={{
            label: bilingual('Reintentar', 'Try again'),
            icon: 'refresh',
            onSelect: () => {
              player.controls.showControls()
              void playback.retry()
            },
          }}
        />
      </div>
      {zapping.zapList && (
        <FocusTarget label="player_list" className={styles.action} onSelect={() => zapping.openChannelList()}>
          <Icon name="list" size={18} />
          {bilingual('Canales', 'Channels')}
        </FocusTarget>
      )}
      {playback.hasFailedOften && <IspHintButton onSelect={() => void openAccessInfoSheet(app)} />}
      <CloseButton player={player} onClose={onClose} />
    </div>
  )
})

const IspHintButton = ({ onSelect }: { onSelect: () => void }) => (
  <FocusTarget label="player_isp_hint" className={styles.hint} onSelect={onSelect}>
    <Icon name="security" size={18} />
    <span>
      {bilingual(
        '¿Tu operador limita la señal? Ver solución',
        'Is your ISP limiting the signal? See solution',
      )}
    </span>
    <Icon name="forwardSmall" size={12} style={{ opacity: 0.63 }} />
  </FocusTarget>
)

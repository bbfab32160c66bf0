import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { FocusNode, FocusTarget, type KeyHandler, onKeys } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { ProgressRing } from '../../ui/states/ProgressRing'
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

/** A window has no gesture for Back, so these views have a button for it. */
const CloseButton = observer(({ player, onClose }: Props) => {
  if (player.isTvLayout || player.areControlsShown) return null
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
        onFocusChange={() => {}}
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

/** The stream has run dry: its last picture stands still. */
export const BufferingRing = () => (
  <div className={styles.buffering}>
    <ProgressRing size={44} color="var(--accent)" />
  </div>
)

export const ErrorView = observer(({ player, text, onClose }: Props & { text: string }) => {
  const app = useAppObjects()
  const { playback, zapping } = player
  const [{ hint, retry }] = useState(() => ({
    hint: new FocusNode('player_isp_hint'),
    retry: new FocusNode('player_retry'),
  }))
  const takesFocus = player.isTvLayout && !zapping.isListOpen
  useEffect(() => {
    if (takesFocus) retry.focus()
  }, [takesFocus, retry])
  const hasHint = playback.snapshot.recoveries > 1
  return (
    <div className={styles.error}>
      <h1 className={styles.title}>{playback.title}</h1>
      <p className={styles.text}>{text}</p>
      {hasHint && (
        <IspHintButton
          node={hint}
          onKey={player.isTvLayout ? onKeys({ down: () => retry.focus() }) : undefined}
          onSelect={() => void openAccessInfoSheet(app)}
        />
      )}
      <div className={styles.actions}>
        <Action
          icon="refresh"
          label={bilingual('Reintentar', 'Try again')}
          node={retry}
          onKey={player.isTvLayout && hasHint ? onKeys({ up: () => hint.focus() }) : undefined}
          onSelect={() => {
            player.controls.showControls()
            void playback.retry()
          }}
        />
        {/* The arrows of a remote go on choosing channels, and one of them opens the list. */}
        {zapping.zapList && !player.isTvLayout && (
          <Action
            icon="list"
            label={bilingual('Canales', 'Channels')}
            onSelect={() => zapping.openChannelList()}
          />
        )}
      </div>
      <CloseButton player={player} onClose={onClose} />
    </div>
  )
})

interface ActionProps {
  icon: IconName
  label: string
  node?: FocusNode
  onKey?: KeyHandler | undefined
  onSelect: () => void
}

const Action = ({ icon, label, ...target }: ActionProps) => (
  <FocusTarget label={`player_${icon}`} className={styles.action} {...target}>
    <Icon name={icon} size={18} />
    {label}
  </FocusTarget>
)

interface IspHintProps {
  node: FocusNode
  onKey: KeyHandler | undefined
  onSelect: () => void
}

const IspHintButton = ({ node, onKey, onSelect }: IspHintProps) => (
  <FocusTarget node={node} className={styles.hint} onKey={onKey} onSelect={onSelect}>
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

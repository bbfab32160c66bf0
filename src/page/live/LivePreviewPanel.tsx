import { observer } from 'mobx-react-lite'
import type { StreamItem } from '../../core/catalog'
import { shownName } from '../../core/titles/shownTitle'
import { VideoView } from '../player/VideoView'
import { Artwork } from '../ui/artwork/Artwork'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { ProgressRing } from '../ui/states/ProgressRing'
import styles from './LivePreviewPanel.module.css'
import type { PreviewPlayer } from './PreviewPlayer'

interface Props {
  channel: StreamItem
  picture: Pick<PreviewPlayer, 'phase' | 'player' | 'isRadio' | 'isStalled' | 'accountError'>
  onFullScreen: () => void
  onClose: () => void
}

/** The preview of a channel on touch screens. Its parent owns the player. */
export const LivePreviewPanel = observer(({ channel, picture, onFullScreen, onClose }: Props) => (
  <div className={styles.panel} data-preview={picture.phase}>
    {picture.player && <VideoView output={picture.player.output} fit="cover" />}
    {picture.phase !== 'playing' && (
      <div className={styles.cover}>
        {picture.phase === 'failed' ? <CantPlay text={picture.accountError} /> : <ProgressRing size={26} />}
      </div>
    )}
    {picture.isRadio && (
      <div className={styles.cover}>
        <Icon name="audio" size={28} className={styles.noLogo} />
      </div>
    )}
    {picture.isStalled && <StalledRing />}
    <FocusTarget
      label="preview"
      className={styles.picture}
      aria-label={channel.name}
      onSelect={onFullScreen}
    />
    <div className={styles.channel}>
      {channel.logo ? (
        <div className={styles.logo}>
          <Artwork src={channel.logo} fit="contain" widest={200} fallback={<Icon name="live" size={28} />} />
        </div>
      ) : (
        <Icon name="live" size={28} className={styles.noLogo} />
      )}
      <span className={styles.name}>{shownName(channel)}</span>
    </div>
    <FocusTarget
      label="preview_fullscreen"
      className={`${styles.button} ${styles.left}`}
      aria-label="Pantalla completa"
      onSelect={onFullScreen}
    >
      <Icon name="enlarge" size={18} />
    </FocusTarget>
    <FocusTarget
      label="preview_close"
      className={`${styles.button} ${styles.right}`}
      aria-label="Cerrar"
      onSelect={onClose}
    >
      <Icon name="close" size={16} />
    </FocusTarget>
  </div>
))

/** Shown over the last picture until the stream continues. */
export const StalledRing = () => (
  <div className={styles.stalled}>
    <ProgressRing size={26} />
  </div>
)

const CantPlay = ({ text = 'No se puede reproducir' }: { text?: string }) => (
  <div className={styles.failure} role="status">
    <Icon name="noSignal" size={28} />
    {text}
  </div>
)

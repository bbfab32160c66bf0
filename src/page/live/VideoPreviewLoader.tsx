import { observer } from 'mobx-react-lite'
import { VideoView } from '../player/VideoView'
import { Icon } from '../ui/icons/Icon'
import { ProgressRing } from '../ui/states/ProgressRing'
import { StalledRing } from './LivePreviewPanel'
import type { PreviewPlayer } from './PreviewPlayer'
import styles from './VideoPreviewLoader.module.css'

/** The preview next to the channels on TVs: the picture, a progress ring or an error. */
export const VideoPreviewLoader = observer(({ picture }: { picture: PreviewPlayer }) => {
  return (
    <div className={styles.preview} data-preview={picture.phase}>
      {picture.player && <VideoView output={picture.player.output} fit="contain" />}
      {picture.isRadio && (
        <div className={styles.cover}>
          <Icon name="audio" size={32} />
        </div>
      )}
      {picture.isStalled && <StalledRing />}
      {picture.phase === 'failed' ? (
        <div className={styles.cover} role="status">
          <Icon name="playDisabled" size={32} />
          <p>Vista previa no disponible</p>
          <p className={styles.reason}>{picture.error}</p>
        </div>
      ) : (
        picture.phase !== 'playing' && (
          <div className={styles.cover}>
            <ProgressRing size={26} />
          </div>
        )
      )}
    </div>
  )
})

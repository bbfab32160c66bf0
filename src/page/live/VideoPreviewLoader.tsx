import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { VideoView } from '../player/VideoView'
import { ProgressRing } from '../ui/states/ProgressRing'
import { useAppObjects } from '../window/AppObjects'
import { StalledRing } from './LivePreviewPanel'
import { PreviewPlayer, pauseWhileHidden, playersOf } from './PreviewPlayer'
import styles from './VideoPreviewLoader.module.css'

/** So long the remote must rest on a channel. */
const restMs = 200

interface Props {
  url: string
  title: string
}

/** Plays a channel small, by itself, for as long as it is there: what the TV shows beside its channels. */
export const VideoPreviewLoader = observer(({ url, title }: Props) => {
  const { device } = useAppObjects()
  const [picture] = useState(() => new PreviewPlayer(playersOf(device)))
  const isEmpty = !url.trim()
  useEffect(() => {
    if (isEmpty) picture.stop()
    else void picture.open({ url, title }, restMs)
  }, [picture, isEmpty, url, title])
  useEffect(() => pauseWhileHidden(picture), [picture])
  useEffect(() => picture.stop, [picture])

  const hasFailed = isEmpty || picture.phase === 'failed'
  return (
    <div className={styles.preview} data-preview={picture.phase}>
      {picture.player && <VideoView output={picture.player.output} fit="contain" />}
      {picture.isStalled && <StalledRing />}
      {hasFailed ? (
        <div className={styles.cover} role="status">
          <p>Vista previa no disponible</p>
          <p className={styles.reason}>{isEmpty ? 'URL vacía' : picture.error}</p>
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

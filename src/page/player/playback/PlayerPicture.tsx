import { observer } from 'mobx-react-lite'
import { VideoView } from '../VideoView'
import styles from './PlayerPicture.module.css'
import type { PlayerRun } from './PlayerRun'

/** What plays, over the whole screen; black until it has a picture of its own. */
export const PlayerPicture = observer(({ run: { playback, isFilled } }: { run: PlayerRun }) => {
  const output = playback.player?.output
  return (
    output && (
      <div className={styles.picture} style={{ visibility: playback.hasPicture ? 'visible' : 'hidden' }}>
        <VideoView key={output.id} output={output} fit={isFilled ? 'cover' : 'contain'} />
      </div>
    )
  )
})

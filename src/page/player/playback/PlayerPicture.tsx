import { observer } from 'mobx-react-lite'
import { StateMessage } from '../../ui/states/StateMessage'
import { VideoView } from '../VideoView'
import styles from './PlayerPicture.module.css'
import type { PlayerRun } from './PlayerRun'

/** The full-screen picture, black until the stream's first picture arrives. Radio stations show their name instead. */
export const PlayerPicture = observer(({ run: { playback, isFilled } }: { run: PlayerRun }) => {
  const output = playback.player?.output
  return (
    <>
      {output && (
        <div className={styles.picture} style={{ visibility: playback.hasPicture ? 'visible' : 'hidden' }}>
          <VideoView key={output.id} output={output} fit={isFilled ? 'cover' : 'contain'} />
        </div>
      )}
      {playback.hasBegun && !playback.hasPicture && (
        <div className={styles.radio}>
          <StateMessage icon="audio" title={playback.title} />
        </div>
      )}
    </>
  )
})

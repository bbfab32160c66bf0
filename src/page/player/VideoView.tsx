import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import type { VideoOutput } from './VideoOutput'
import styles from './VideoView.module.css'

/** Shows a player's picture on black: whole, or cropped to fill the view. */
export const VideoView = observer(({ output, fit }: { output: VideoOutput; fit: 'contain' | 'cover' }) => {
  const view = useRef<HTMLDivElement>(null)
  const picture = useRef<HTMLVideoElement & HTMLCanvasElement>(null)

  useEffect(() => {
    const tellSize = () => {
      const { clientWidth, clientHeight } = view.current!
      const pixels = (length: number) => Math.round(length * devicePixelRatio)
      output.fit(pixels(clientWidth), pixels(clientHeight), fit === 'cover')
    }
    const sizes = new ResizeObserver(tellSize)
    sizes.observe(view.current!)
    return () => sizes.disconnect()
  }, [output, fit])

  useEffect(() => output.drawOn(picture.current!), [output])

  return (
    <div ref={view} className={styles.view}>
      {output.video ? (
        <video
          ref={picture}
          className={styles.picture}
          style={{ objectFit: fit }}
          autoPlay
          muted
          playsInline
        />
      ) : (
        <canvas ref={picture} className={styles.picture} style={{ objectFit: fit }} />
      )}
      {output.subtitle && (
        <p className={styles.subtitle}>
          <span>{output.subtitle}</span>
        </p>
      )}
    </div>
  )
})

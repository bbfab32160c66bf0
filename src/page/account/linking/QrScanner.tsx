import { useEffect, useRef } from 'react'
import { log } from '../../../core/log'
import styles from './LinkTvScreen.module.css'

interface Props {
  /** Called with the text of a code, repeatedly while the code is in view. */
  onRead: (text: string) => void
  /** Called if there is no camera or access is denied. */
  onFailure: () => void
}

const lookEveryMs = 120
/** Enough to read a code that fills a fifth of the picture. */
const widthInPixels = 720

/** Fills its parent with the live image from the rear camera, and reads QR codes in it. */
export const QrScanner = ({ onRead, onFailure }: Props) => {
  const video = useRef<HTMLVideoElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the camera stays open when the listeners change
  useEffect(() => {
    const over = new AbortController()
    readCodes(video.current!, over.signal, onRead).catch(error => {
      if (over.signal.aborted) return
      log.warn('[QrScanner]', error)
      onFailure()
    })
    return () => over.abort()
  }, [])
  return <video ref={video} className={styles.camera} muted playsInline />
}

async function readCodes(video: HTMLVideoElement, over: AbortSignal, onRead: (text: string) => void) {
  const camera = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
  const close = () => {
    for (const track of camera.getTracks()) track.stop()
  }
  if (over.aborted) return close()
  over.addEventListener('abort', close)
  video.srcObject = camera
  const { default: readQr } = await import('jsqr')
  await video.play()
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  while (!over.aborted) {
    const { videoWidth, videoHeight } = video
    if (videoWidth) {
      canvas.width = Math.min(widthInPixels, videoWidth)
      canvas.height = Math.round((canvas.width * videoHeight) / videoWidth)
      context.drawImage(video, 0, 0, canvas.width, canvas.height)
      const { data, width, height } = context.getImageData(0, 0, canvas.width, canvas.height)
      const seen = readQr(data, width, height, { inversionAttempts: 'dontInvert' })
      if (seen) onRead(seen.data)
    }
    await new Promise(resolve => setTimeout(resolve, lookEveryMs))
  }
}

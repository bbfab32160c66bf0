import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import styles from './Artwork.module.css'
import { artworkAddress } from './artworkAddress'

interface ArtworkProps {
  /** Address of the picture as the list or the metadata service gives it. */
  src: string | undefined
  fit?: 'cover' | 'contain'
  /** No wider picture is asked for, in pixels of the picture. */
  widest?: number
  /** Stands here when there is no picture or it can't be loaded. */
  fallback?: ReactNode
}

/** Fills its (positioned) parent with a picture that the device has cut to the width shown here. */
export const Artwork = ({ src, fit = 'cover', widest, fallback }: ArtworkProps) => {
  const [failed, setFailed] = useState<string>()
  if (!src || failed === src) return fallback
  return <Picture key={src} src={src} fit={fit} widest={widest} onFailure={() => setFailed(src)} />
}

interface PictureProps {
  src: string
  fit: 'cover' | 'contain'
  widest: number | undefined
  onFailure: () => void
}

const Picture = ({ src, fit, widest, onFailure }: PictureProps) => {
  const image = useRef<HTMLImageElement>(null)

  useLayoutEffect(() => {
    const { current } = image
    if (!current) return
    current.src = artworkAddress(src, current.clientWidth * devicePixelRatio, widest)
    // A picture that the browser still holds stands there at once; only new ones fade in.
    if (current.complete && current.naturalWidth > 0) current.dataset.shown = ''
  }, [src, widest])

  return (
    <img
      ref={image}
      className={styles.picture}
      style={{ objectFit: fit }}
      alt=""
      draggable={false}
      decoding="async"
      onLoad={event => {
        event.currentTarget.dataset.shown = ''
      }}
      onError={onFailure}
    />
  )
}

import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import styles from './Artwork.module.css'
import { artworkAddress } from './artworkAddress'
import { measureTogether } from './measureTogether'
import { whenPictureArrives } from './whenPictureArrives'

interface ArtworkProps {
  /** Address of the picture as the list or the metadata service gives it. */
  src: string | undefined
  fit?: 'cover' | 'contain'
  /** No wider picture is asked for, in pixels of the picture. */
  widest?: number
  /**
   * How wide it is shown at most, where that is known before: to measure it, the browser has to lay out the page at once,
   * which is most of what a line costs that is scrolled into sight.
   */
  shownWidth?: number
  /** Stands here when there is no picture or it can't be loaded. */
  fallback?: ReactNode
}

/** Fills its (positioned) parent with a picture that the device has cut to the width shown here. */
export const Artwork = ({ src, fit = 'cover', widest, shownWidth, fallback }: ArtworkProps) => {
  const [failed, setFailed] = useState<{ src: string; address: string }>()
  useEffect(() => failed && whenPictureArrives(failed.address, () => setFailed(undefined)), [failed])
  if (!src || failed?.src === src) return fallback
  return (
    <Picture
      key={src}
      src={src}
      fit={fit}
      widest={widest}
      shownWidth={shownWidth}
      onFailure={address => setFailed({ src, address })}
    />
  )
}

interface PictureProps {
  src: string
  fit: 'cover' | 'contain'
  widest: number | undefined
  shownWidth: number | undefined
  onFailure: (address: string) => void
}

const Picture = ({ src, fit, widest, shownWidth, onFailure }: PictureProps) => {
  const image = useRef<HTMLImageElement>(null)

  useLayoutEffect(() => {
    const { current } = image
    if (!current) return
    let isThere = true
    const show = (width: number) => {
      if (!isThere) return
      current.src = artworkAddress(src, width * devicePixelRatio, widest)
      // A picture that the browser still holds stands there at once; only new ones fade in.
      if (current.complete && current.naturalWidth > 0) current.dataset.shown = 'atOnce'
    }
    if (shownWidth) show(shownWidth)
    else measureTogether(current, show)
    // Few requests fit through at once: a tile that scrolls away must not hold up the ones that come.
    return () => {
      isThere = false
      if (!current.complete) current.removeAttribute('src')
    }
  }, [src, widest, shownWidth])

  return (
    <img
      ref={image}
      className={styles.picture}
      style={{ objectFit: fit }}
      alt=""
      draggable={false}
      decoding="async"
      onLoad={event => {
        event.currentTarget.dataset.shown ??= 'new'
      }}
      onError={event => onFailure(event.currentTarget.src)}
    />
  )
}

import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import styles from './Artwork.module.css'
import { artworkAddress } from './artworkAddress'
import { measureTogether } from './measureTogether'
import { whenPictureArrives } from './whenPictureArrives'

interface ArtworkProps {
  /** Address of the picture, as given by the provider or the metadata service. */
  src: string | undefined
  fit?: 'cover' | 'contain'
  /** Maximum width to request, in pixels of the picture. */
  widest?: number
  /**
   * Maximum displayed width in CSS pixels, if known. Measuring it forces a synchronous layout, the main cost of a row
   * scrolling into view.
   */
  shownWidth?: number
  /** Shown if there is no picture or it can't be loaded. */
  fallback?: ReactNode
}

/** Fills its (positioned) parent with a picture, which the device scales to the displayed width. */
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
      // Cached pictures appear immediately; only new ones fade in.
      if (current.complete && current.naturalWidth > 0) current.dataset.shown = 'atOnce'
    }
    if (shownWidth) show(shownWidth)
    else measureTogether(current, show)
    // Cancels the request of a tile that scrolls away, because the browser loads only a few pictures in parallel.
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

import styles from './GlowBackdrop.module.css'

interface GlowBackdropProps {
  tvLayout: boolean
  /** Uses larger, brighter lights, which reach further into the screen. */
  wide?: boolean
}

/** Soft lights in the background of a screen. They ignore touches. */
export const GlowBackdrop = ({ tvLayout, wide }: GlowBackdropProps) => (
  <div className={styles.backdrop} data-tv={tvLayout || undefined} data-wide={wide || undefined} aria-hidden>
    <i className={styles.top} />
    <i className={styles.bottom} />
    {!tvLayout && <i className={styles.middle} />}
  </div>
)

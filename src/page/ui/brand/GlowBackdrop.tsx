import styles from './GlowBackdrop.module.css'

/** Soft lights behind a form. They never take a touch. */
export const GlowBackdrop = ({ tvLayout }: { tvLayout: boolean }) => (
  <div className={styles.backdrop} data-tv={tvLayout || undefined} aria-hidden>
    <i className={styles.top} />
    <i className={styles.bottom} />
    {!tvLayout && <i className={styles.middle} />}
  </div>
)

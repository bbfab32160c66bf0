/*
 * Writes the app's name as text, with size and spacing set by the caller, in pixels if they are
 * numbers.
 */
import styles from './brand.module.css'

interface BrandWordmarkProps {
  fontSize: number | string
  letterSpacing: number | string
  /** Heavier in the TV's navigation bar. */
  weight?: 800 | 900
}

export const BrandWordmark = ({ fontSize, letterSpacing, weight = 800 }: BrandWordmarkProps) => (
  <span className={styles.wordmark} style={{ fontSize, letterSpacing, fontWeight: weight }}>
    TELVANE
  </span>
)

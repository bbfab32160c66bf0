/*
 * Draws the logo in a square of the given size, in pixels if it is a number. The stylesheet gets
 * the same picture through `--logo`.
 */
import type { CSSProperties } from 'react'
import styles from './AppLogo.module.css'
import logo from './images/logo_quor.svg'

interface AppLogoProps {
  size: number | string
  /** Fades in, grows and shimmers once when first shown. */
  animated?: boolean
}

export const AppLogo = ({ size, animated }: AppLogoProps) => (
  <div
    className={styles.logo}
    data-animated={animated || undefined}
    style={{ width: size, height: size, '--logo': `url("${logo}")` } as CSSProperties}
  >
    <img src={logo} alt="" draggable={false} />
  </div>
)

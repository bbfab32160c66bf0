import type { CSSProperties, ReactNode } from 'react'
import { FocusTarget } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './frame.module.css'

interface ScreenHeaderBarProps {
  title: ReactNode
  leading?: ReactNode
  /** Width kept free on both sides, so that the title is centred on the screen. */
  sideWidth?: number
}

export const ScreenHeaderBar = ({ title, leading, sideWidth = leading ? 168 : 0 }: ScreenHeaderBarProps) => (
  <header className={styles.header} style={{ '--side': `${sideWidth}px` } as CSSProperties}>
    <div className={styles.side}>{leading}</div>
    <div className={styles.title}>{title}</div>
    <div className={styles.side} />
  </header>
)

interface HeaderIconButtonProps {
  icon: IconName
  tooltip: string
  onSelect: () => void
  color?: string
}

export const HeaderIconButton = ({ icon, tooltip, onSelect, color }: HeaderIconButtonProps) => (
  <FocusTarget
    label={`header_${icon}`}
    onSelect={onSelect}
    className={styles.iconButton}
    style={{ color }}
    aria-label={tooltip}
    title={tooltip}
  >
    <Icon name={icon} size={24} />
  </FocusTarget>
)

interface MetallicTitleProps {
  text: string
  fontSize: number
  letterSpacing: number
}

/** A screen title in the metallic gradient of the colour preset. */
export const MetallicTitle = ({ text, fontSize, letterSpacing }: MetallicTitleProps) => (
  <h1 className={styles.metallic} style={{ fontSize, letterSpacing }}>
    {text}
  </h1>
)

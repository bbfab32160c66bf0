import { type ReactNode, useLayoutEffect, useState } from 'react'
import { FocusNode, FocusScope, FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { useLingering } from '../../ui/motion'
import styles from './GroupsOverlay.module.css'

interface Props {
  side: 'left' | 'right'
  isOpen: boolean
  onClose: () => void
  header: ReactNode
  children: ReactNode
}

const leavingMs = 170

/** Panel for groups at the left or right edge of a catalog screen. A tap outside closes it. */
export const GroupsOverlay = ({ side, isOpen, onClose, header, children }: Props) => {
  const content = (
    <>
      <div className={styles.header}>
        {header}
        <FocusTarget label="groups_close" className={styles.close} onSelect={onClose} aria-label="Cerrar">
          <Icon name="close" size={20} />
        </FocusTarget>
      </div>
      {children}
    </>
  )
  const { shown, leaving } = useLingering(isOpen ? content : undefined, leavingMs)
  const [panel] = useState(() => new FocusNode(`groups_${side}`))
  // When the panel closes, the tab that opened it has the focus again. From there, an arrow leads to the items.
  useLayoutEffect(() => {
    if (!isOpen) return
    const tab = document.activeElement as HTMLElement
    panel.focus()
    return () => {
      if (panel.containsFocus) tab.focus({ preventScroll: true })
    }
  }, [isOpen, panel])
  return (
    shown && (
      <div
        data-layer
        className={styles.overlay}
        data-side={side}
        data-leaving={leaving || undefined}
        inert={leaving}
      >
        <div className={styles.scrim} onClick={onClose} />
        <FocusScope node={panel} className={styles.panel}>
          {shown}
        </FocusScope>
      </div>
    )
  )
}

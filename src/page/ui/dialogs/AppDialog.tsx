import { type ReactNode, useRef } from 'react'
import { useDeviceLayout } from '../../window/layout'
import { type FocusNode, FocusScope, FocusTarget, type KeyHandler, onKeys } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import { animateScrollTo } from '../motion'
import { ProgressRing } from '../states/ProgressRing'
import styles from './AppDialog.module.css'

export interface AppDialogAction {
  label: string
  onSelect: () => void
  destructive?: boolean
  primary?: boolean
  /** Drawn as a filled button, for the recommended answer. */
  filled?: boolean
  /** Gets the focus when the dialog opens on the TV. */
  autofocus?: boolean
  node?: FocusNode
  disabled?: boolean
  /** Disables the action and shows a progress ring instead of its label. */
  busy?: boolean
}

interface Props {
  title: string
  /** Before the title. */
  icon?: IconName
  message?: string
  /** Replaces the message. */
  content?: ReactNode
  /** Stays visible below the scrolling text: a checkbox that the user has to tick, or an error message. */
  condition?: ReactNode
  actions: AppDialogAction[]
  compact?: boolean
  /** For short questions: a white title, and the accent colour only on the main action. */
  plain?: boolean
  /** For a lot of text: takes up most of the screen's height. */
  reading?: boolean
}

/**
 * A question or notice with a row of text buttons. Show it with `openDialog`. The buttons don't close it by themselves:
 * `onSelect` has to.
 */
export function AppDialog(dialog: Props) {
  const { title, icon, message, content, condition, actions, compact, plain, reading } = dialog
  const { tvLayout } = useDeviceLayout()
  const text = useRef<HTMLDivElement>(null)
  // Up and Down scroll a long text if nothing in it can have the focus.
  const scrollText: KeyHandler = press => {
    if (!text.current || text.current.querySelector('[data-focus]')) return false
    const { scrollHeight, clientHeight, scrollTop } = text.current
    if (scrollHeight <= clientHeight) return false
    const scroll = (step: number) => () => animateScrollTo(text.current!, { top: scrollTop + step })
    return onKeys({ up: scroll(-100), down: scroll(100) }, { repeats: true })(press)
  }
  return (
    <FocusScope
      label="dialog"
      onKey={scrollText}
      className={`${styles.dialog} ${compact ? styles.compact : ''} ${plain ? styles.plain : ''} ${reading ? styles.reading : ''}`}
    >
      <h2 className={styles.title}>
        {icon && <Icon name={icon} size="1.1em" />}
        {title}
      </h2>
      {(content ?? message) && (
        <div ref={text} className={styles.content}>
          {content ?? message}
        </div>
      )}
      {condition && <div className={styles.condition}>{condition}</div>}
      <div className={styles.actions}>
        {actions.map(({ label, onSelect, destructive, primary, filled, autofocus, node, disabled, busy }) => (
          <FocusTarget
            key={label}
            node={node}
            label={`dialog_${label}`}
            className={`${styles.action} ${destructive ? styles.destructive : primary ? styles.primary : ''} ${filled ? styles.filled : ''}`}
            onSelect={onSelect}
            disabled={disabled || busy}
            autofocus={autofocus && tvLayout}
          >
            {busy ? <ProgressRing size={18} label={label} /> : label}
          </FocusTarget>
        ))}
      </div>
    </FocusScope>
  )
}

import type { ReactNode } from 'react'
import { useDeviceLayout } from '../../app/layout'
import { FocusTarget } from '../focus'
import styles from './AppDialog.module.css'

export interface AppDialogAction {
  label: string
  onPressed: () => void
  destructive?: boolean
  primary?: boolean
  /** Has the focus first on the TV. */
  autofocus?: boolean
}

interface Props {
  title: string
  message?: string
  /** In place of the message. */
  content?: ReactNode
  actions: AppDialogAction[]
  compact?: boolean
}

/** A question or a notice with a row of text buttons. Show it with `openDialog`; each action closes it itself. */
export function AppDialog({ title, message, content, actions, compact = false }: Props) {
  const { tvLayout } = useDeviceLayout()
  return (
    <div className={`${styles.dialog} ${compact ? styles.compact : ''}`}>
      <h2 className={styles.title}>{title}</h2>
      <div className={styles.content}>{content ?? message}</div>
      <div className={styles.actions}>
        {actions.map(({ label, onPressed, destructive, primary, autofocus }) => (
          <FocusTarget
            key={label}
            label={`dialog_${label}`}
            className={`${styles.action} ${destructive ? styles.destructive : primary ? styles.primary : ''}`}
            onSelect={onPressed}
            autofocus={autofocus && tvLayout}
          >
            {label}
          </FocusTarget>
        ))}
      </div>
    </div>
  )
}

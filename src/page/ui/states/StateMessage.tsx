import type { ReactNode } from 'react'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './states.module.css'

interface StateMessageProps {
  icon: IconName
  title: string
  /** What can be done about it. */
  text?: string
  /** Something went wrong; without it, something is merely empty. */
  error?: boolean
  /** At most one `SmallButton`. */
  children?: ReactNode
}

/** Stands in the middle of a place that has nothing to show. */
export const StateMessage = ({ icon, title, text, error, children }: StateMessageProps) => (
  <div className={styles.message} data-error={error || undefined} role={error ? 'alert' : 'status'}>
    <div className={styles.disc}>
      <Icon name={icon} size={30} />
    </div>
    <p className={styles.title}>{title}</p>
    {text && <p className={styles.text}>{text}</p>}
    {children && <div className={styles.action}>{children}</div>}
  </div>
)

import { type FocusNode, TvFocusHighlight } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './states.module.css'

interface StateMessageProps {
  icon: IconName
  title: string
  /** The reason, or what the user can do about it. */
  text?: string
  /** Set if something went wrong; by default, there is just nothing to show. */
  error?: boolean
  /** A button below the text. */
  action?: { label: string; icon?: IconName; onSelect: () => void; node?: FocusNode }
}

/** A centred message for a place that has nothing to show. */
export const StateMessage = ({ icon, title, text, error, action }: StateMessageProps) => (
  <div className={styles.message} data-error={error || undefined} role={error ? 'alert' : 'status'}>
    <div className={styles.disc}>
      <Icon name={icon} size={30} />
    </div>
    <p className={styles.title}>{title}</p>
    {text && <p className={styles.text}>{text}</p>}
    {action && (
      <TvFocusHighlight
        className={styles.place}
        borderRadius={12}
        node={action.node}
        label={action.label}
        onSelect={action.onSelect}
      >
        <div className={styles.action}>
          {action.icon && <Icon name={action.icon} size={17} />}
          {action.label}
        </div>
      </TvFocusHighlight>
    )}
  </div>
)

import { observer } from 'mobx-react-lite'
import { Icon } from '../icons/Icon'
import { isFirstPageCovered } from './routes'
import styles from './SnackBarHost.module.css'
import { hideSnackBar, snackBars } from './snackBar'

export const SnackBarHost = observer(() => {
  const bar = snackBars.current
  const icon = bar?.icon ?? (bar?.error ? 'error' : undefined)
  return (
    <div className={styles.place} data-over-page={isFirstPageCovered() || undefined} role="status">
      {bar && (
        <div
          key={bar.id}
          className={`${styles.bar} ${bar.error ? styles.error : ''}`}
          style={{ background: bar.background }}
        >
          {icon && <Icon name={icon} size={19} />}
          <span className={styles.text}>{bar.text}</span>
          {bar.action && (
            <button
              type="button"
              className={styles.action}
              // The focus stays where it is: the bar soon goes.
              onMouseDown={event => event.preventDefault()}
              onClick={() => {
                hideSnackBar()
                bar.action?.onSelect()
              }}
            >
              {bar.action.label}
            </button>
          )}
        </div>
      )}
    </div>
  )
})

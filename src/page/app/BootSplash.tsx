import { FocusTarget } from '../ui/focus'
import { ProgressRing } from '../ui/states/ProgressRing'
import styles from './start.module.css'

interface Props {
  errorMessage?: string | undefined
  onRetry?: () => void
  /** Why it takes so long. */
  notice?: string | undefined
}

/** The player is starting, or couldn't. The language isn't known yet. */
export const BootSplash = ({ errorMessage, onRetry, notice }: Props) => (
  <div className={styles.splash}>
    {errorMessage?.trim() ? (
      <>
        <p className={styles.message} role="alert">
          {errorMessage}
        </p>
        <FocusTarget className={styles.retry} label="boot_retry" autofocus onSelect={onRetry}>
          Retry / Reintentar
        </FocusTarget>
      </>
    ) : (
      <>
        <ProgressRing color="#D4AF37" />
        {notice && (
          <p className={styles.message} role="status">
            {notice}
          </p>
        )}
      </>
    )}
  </div>
)

import { useEffect, useState } from 'react'
import { FocusNode } from '../ui/focus'
import { ProgressRing } from '../ui/states/ProgressRing'
import { StateMessage } from '../ui/states/StateMessage'
import { useLaunchScreenEnd } from '../window/launchScreen'
import styles from './start.module.css'

interface Props {
  errorMessage?: string
  onRetry?: () => void
  /** Explains a long wait. */
  notice?: string
}

/**
 * Progress ring while the player starts, or the error if it couldn't start. The retry button is in both languages,
 * because the chosen one may not be known yet.
 */
export const BootSplash = ({ errorMessage, onRetry = () => {}, notice }: Props) => {
  useLaunchScreenEnd(Boolean(errorMessage?.trim() || notice))
  return (
    <div className={styles.splash}>
      {errorMessage?.trim() ? (
        <Failure message={errorMessage} onRetry={onRetry} />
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
}

const Failure = ({ message, onRetry }: { message: string; onRetry: () => void }) => {
  const [node] = useState(() => new FocusNode('boot_retry'))
  useEffect(() => node.focus(), [node])
  return (
    <StateMessage
      error
      icon="error"
      title={message}
      action={{ label: 'Retry / Reintentar', icon: 'refresh', onSelect: onRetry, node }}
    />
  )
}

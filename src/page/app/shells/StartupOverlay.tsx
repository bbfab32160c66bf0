/*
 * Shows the startup progress of the shell as a text and a bar, and stays rendered once `ready` is
 * set, when only its attributes change.
 */
import { observer } from 'mobx-react-lite'
import { AppLogo } from '../../ui/brand/AppLogo'
import { useLaunchScreenEnd } from '../../window/launchScreen'
import type { MainShellState } from './MainShellState'
import styles from './StartupOverlay.module.css'

/**
 * The keys are looked up by exact value, so `startupProgress` has to be 0, 0.5 or 1. At 0.5 the
 * second text appears and the bar is 50% wide.
 */
const stages = { 0: 'Conectando servicios…', 0.5: 'Cargando tu catálogo…', 1: 'Preparando contenido…' }

/** Covers the shell until there is something to see, then fades out. Its logo matches that of `index.html`. */
export const StartupOverlay = observer(({ shell }: { shell: MainShellState }) => {
  const { startupProgress, ready } = shell
  useLaunchScreenEnd()
  return (
    <div className={styles.overlay} data-ready={ready || undefined} role="status" aria-hidden={ready}>
      <div className={styles.logo}>
        <AppLogo size={220} />
      </div>
      <div className={styles.below}>
        <p className={styles.text}>{stages[startupProgress]}</p>
        <div className={styles.bar}>
          <div className={styles.filled} style={{ width: `${startupProgress * 100}%` }} />
        </div>
      </div>
    </div>
  )
})

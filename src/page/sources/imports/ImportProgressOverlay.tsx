import { observer } from 'mobx-react-lite'
import { FocusScope } from '../../ui/focus'
import { TextButton } from '../../ui/forms/TextButton'
import { CrossFade } from '../../ui/motion'
import { CountUpLabel, ImportProgressBar } from '../../ui/progress'
import { useAppObjects } from '../../window/AppObjects'
import { bilingual } from '../../window/language'
import styles from './ImportProgressOverlay.module.css'
import { type SectionFractions, SectionProgressBars } from './SectionProgressBars'

interface Props {
  /** 0 to 1. */
  progress: number
  message: string
  /** Records imported so far; nothing is shown for 0. */
  count?: number
  /** What the records are called; shown after their number. */
  unit?: string
  kinds?: SectionFractions
  /** Lets the user do something else while the import continues. */
  onSendToBack?: () => void
  canStop?: boolean
}

/** Covers its parent element and shows the progress of an import. */
export const ImportProgressOverlay = ({
  progress,
  message,
  count = 0,
  unit = 'registros',
  kinds,
  onSendToBack,
  canStop,
}: Props) => {
  const share = Math.max(0, Math.min(progress, 1))
  const percent = Math.round(share * 100)
  return (
    <div className={styles.overlay} role="status">
      <div>
        <CrossFade id={percent} ms={250} className={styles.percent}>
          {percent}%
        </CrossFade>
        <ImportProgressBar value={share} color="var(--accent)" />
        {kinds && (
          <div className={styles.kinds}>
            <SectionProgressBars fractions={kinds} color="var(--accent)" />
          </div>
        )}
        <CrossFade id={message} ms={380} className={styles.message}>
          {message}
        </CrossFade>
        {count > 0 && (
          <div className={styles.count}>
            <CountUpLabel value={count} color="var(--accent)" suffix={` ${unit}`} />
          </div>
        )}
      </div>
      {(onSendToBack || canStop) && (
        <FocusScope label="import_progress" className={styles.actions}>
          {onSendToBack && (
            <TextButton
              tone="quiet"
              label={bilingual('Continuar en segundo plano', 'Continue in the background')}
              onSelect={onSendToBack}
              autofocus
            />
          )}
          {canStop && <StopImportButton autofocus={!onSendToBack} />}
        </FocusScope>
      )}
    </div>
  )
}

/** Lets the user stop the running import, because its server may never answer. */
export const StopImportButton = ({ autofocus = false }) => {
  const { imports } = useAppObjects()
  return (
    <TextButton
      tone="quiet"
      label={bilingual('Detener la importación', 'Stop the import')}
      onSelect={() => imports.stopImport()}
      autofocus={autofocus}
    />
  )
}

interface RunningImportProps extends Pick<Props, 'unit' | 'onSendToBack'> {
  /** Shown until the import has its own message. */
  message: string
  /** Also shows the overlay before the import starts and until its result has been handled. */
  busy?: boolean
}

/** Covers its parent element and shows the progress of the running import, whatever started it. */
export const RunningImportOverlay = observer(({ message, busy, ...props }: RunningImportProps) => {
  const { imports } = useAppObjects()
  if (!imports.isImporting && !busy) return null
  const { liveProgress: live, seriesProgress: series, moviesProgress: movies } = imports
  return (
    <ImportProgressOverlay
      {...props}
      progress={imports.progress}
      message={imports.message || message}
      count={imports.totalCount}
      kinds={imports.showKindProgress ? { live, series, movies } : undefined}
      canStop={imports.isImporting}
    />
  )
})

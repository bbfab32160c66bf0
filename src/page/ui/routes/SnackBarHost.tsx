import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { useDeviceLayout } from '../../window/layout'
import { Icon } from '../icons/Icon'
import { useLingering } from '../motion'
import { isFirstPageCovered } from './routes'
import styles from './SnackBarHost.module.css'
import { hideSnackBar, type SnackBar, snackBars } from './snackBar'

const leavingMs = 120

export const SnackBarHost = observer(() => {
  const { shown, leaving } = useLingering(snackBars.current, leavingMs)
  return (
    <div className={styles.place} data-over-page={isFirstPageCovered() || undefined} role="status">
      {shown && <Bar key={shown.id} bar={shown} leaving={leaving} />}
    </div>
  )
})

const Bar = ({ bar, leaving }: { bar: SnackBar; leaving: boolean }) => {
  const element = useRef<HTMLDivElement>(null)
  const { tvLayout } = useDeviceLayout()
  useEffect(() => (tvLayout ? keepOffFocus(element.current!) : undefined), [tvLayout])
  const icon = bar.icon ?? (bar.error ? 'error' : undefined)
  return (
    <div
      ref={element}
      className={`${styles.bar} ${bar.error ? styles.error : ''}`}
      data-leaving={leaving || undefined}
      style={{ background: bar.background }}
    >
      {icon && <Icon name={icon} size={19} />}
      <span className={styles.text}>{bar.text}</span>
      {bar.action && (
        <button
          type="button"
          className={styles.action}
          // Keeps the focus where it is, because the message soon disappears.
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
  )
}

const air = 12

/** Keeps a message from covering the focused element: it moves above that element while they would overlap. */
function keepOffFocus(bar: HTMLElement): () => void {
  const place = () => {
    const focused = document.activeElement?.getBoundingClientRect()
    const { left, right, height } = bar.getBoundingClientRect()
    const bottom = bar.parentElement!.getBoundingClientRect().bottom
    const meets =
      focused &&
      // Ignores whole pages and lists, which can have the focus too.
      focused.height < innerHeight / 2 &&
      focused.bottom + air > bottom - height &&
      focused.top < bottom &&
      focused.right > left &&
      focused.left < right
    bar.style.marginBottom = meets ? `${bottom - focused.top + air}px` : ''
  }
  place()
  window.addEventListener('focusin', place)
  return () => window.removeEventListener('focusin', place)
}

import { observer } from 'mobx-react-lite'
import { type ReactNode, useRef } from 'react'
import { useDeviceLayout } from '../../window/layout'
import { useWidth } from '../useWidth'
import styles from './frame.module.css'
import { type TwoPaneMetrics, twoPaneMetrics } from './twoPaneMetrics'

interface Props {
  left: (metrics: TwoPaneMetrics) => ReactNode
  right: (metrics: TwoPaneMetrics) => ReactNode
  /** Left, top, right, bottom. */
  padding: readonly [number, number, number, number]
}

/** Two panes side by side, such as a film's details and the list of films. The right one is wider. */
export const TwoPaneLayout = observer(({ left, right, padding }: Props) => {
  const { deviceClass } = useDeviceLayout()
  const place = useRef<HTMLDivElement>(null)
  const width = useWidth(() => place.current)

  const [start, top, end, bottom] = padding
  const metrics = twoPaneMetrics(width - start - end, deviceClass)
  return (
    <div ref={place} className={styles.panes} style={{ padding: `${top}px ${end}px ${bottom}px ${start}px` }}>
      {width > 0 && (
        <>
          <div className={styles.leftPane} style={{ width: metrics.leftWidth }}>
            {left(metrics)}
          </div>
          <div className={styles.rightPane}>{right(metrics)}</div>
        </>
      )}
    </div>
  )
})

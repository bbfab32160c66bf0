import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react'
import styles from './motion.module.css'

interface Props {
  /** When the id changes, the old content fades out while the new one fades in. */
  id: string | number | boolean | null | undefined
  children: ReactNode
  ms?: number
  /** Makes the new content also rise into place (`rise`) or grow to its full size (`grow`). */
  rise?: boolean
  grow?: boolean
  className?: string
}

interface Layer {
  id: Props['id']
  children: ReactNode
  /**
   * How many times the `id` had changed when this content appeared. Used as the React key, because the `id` may return
   * to an earlier value.
   */
  turn: number
}

/** Fades from the previous content to the new one when the `id` changes. The first content appears immediately. */
export function CrossFade({ id, children, ms = 180, rise = false, grow = false, className = '' }: Props) {
  const current = useRef<Layer>({ id, children, turn: 0 })
  const [leaving, setLeaving] = useState<Layer>()
  if (current.current.id !== id) {
    setLeaving(current.current)
    current.current = { id, children, turn: current.current.turn + 1 }
  }
  current.current.children = children
  const { turn } = current.current
  useEffect(() => {
    if (turn === 0) return
    const timer = setTimeout(() => setLeaving(undefined), ms)
    return () => clearTimeout(timer)
  }, [turn, ms])

  return (
    <div className={`${styles.layers} ${className}`} style={{ '--ms': `${ms}ms` } as CSSProperties}>
      {leaving && (
        <div key={leaving.turn} className={styles.leaving} inert>
          {leaving.children}
        </div>
      )}
      <div
        key={turn}
        className={turn === 0 ? '' : rise ? styles.rising : grow ? styles.growing : styles.entering}
      >
        {children}
      </div>
    </div>
  )
}

import { type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './gallery.module.css'

type ShownState = 'plain' | 'focus' | 'press' | 'focus press'

interface ShowProps {
  state?: ShownState
  caption?: string
  children: ReactNode
  className?: string
}

/** Shows a component in one fixed state, so that all states can be seen side by side. */
export const Show = ({ state = 'plain', caption, children, className = '' }: ShowProps) => {
  const box = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    for (const target of box.current!.querySelectorAll<HTMLElement>('[data-focus]')) {
      target.dataset.show = state
      target.toggleAttribute('data-pressed', state === 'focus press')
    }
  }, [state])
  return (
    <div className={`${styles.show} ${className}`}>
      <div ref={box}>{children}</div>
      {caption && <div className={styles.caption}>{caption}</div>}
    </div>
  )
}

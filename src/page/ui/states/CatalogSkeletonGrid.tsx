import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react'
import type { GridInsets } from '../lists/insets'
import styles from './CatalogSkeletonGrid.module.css'
import { skeletonCellCount } from './skeletonCells'

interface CatalogSkeletonGridProps {
  /**
   * Use the same columns, aspect ratio, padding and gap as the grid being loaded, so that its tiles replace exactly
   * these cells.
   */
  columns: number
  childAspectRatio: number
  padding: GridInsets
  gap?: number
}

/** Placeholder for a loading grid: empty cells that light up one diagonal after another. Fills the available height. */
export const CatalogSkeletonGrid = ({
  columns,
  childAspectRatio,
  padding,
  gap = 8,
}: CatalogSkeletonGridProps) => {
  const grid = useRef<HTMLDivElement>(null)
  const [count, setCount] = useState(0)
  const { left, top, right, bottom } = padding

  useLayoutEffect(() => {
    const element = grid.current!
    const fill = () =>
      setCount(
        skeletonCellCount(
          element.clientWidth,
          element.clientHeight,
          columns,
          childAspectRatio,
          { left, top, right, bottom },
          gap,
        ),
      )
    const observer = new ResizeObserver(fill)
    observer.observe(element)
    fill()
    return () => observer.disconnect()
  }, [columns, childAspectRatio, left, top, right, bottom, gap])

  return (
    <div
      ref={grid}
      className={styles.grid}
      style={{
        gap,
        gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
        padding: `${top}px ${right}px ${bottom}px ${left}px`,
      }}
      aria-busy
    >
      {Array.from({ length: count }, (_, i) => (
        <div
          key={i}
          className={styles.cell}
          style={
            {
              aspectRatio: childAspectRatio,
              '--diagonal': Math.floor(i / columns) + (i % columns),
            } as CSSProperties
          }
        />
      ))}
    </div>
  )
}

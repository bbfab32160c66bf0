import { reaction } from 'mobx'
import { useEffect, useRef } from 'react'
import { animateScrollTo } from '../../ui/motion'
import type { TvHomeState, TvHomeZone } from './TvHomeState'

/** A heading doesn't touch the edge. */
const airAbove = 14

/** The answer is for the page, whose rows are marked with `data-zone`. The cursor stays at the left, and the row runs. */
export function useCursorInSight(home: TvHomeState) {
  const page = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const show = ({ zone, index }: { zone: TvHomeZone; index: number }) =>
      requestAnimationFrame(() => {
        const row = page.current?.querySelector<HTMLElement>(`[data-zone=${zone}]`)
        if (!page.current || !row) return
        const cards = row.children as HTMLCollectionOf<HTMLElement>
        const left = (cards[index]?.offsetLeft ?? 0) - (cards[0]?.offsetLeft ?? 0)
        const ms = home.isRunning ? 0 : undefined
        if (zone !== 'hero') animateScrollTo(row, { left }, { ms: ms ?? 180 })
        const isOnTop = zone === 'hero' || zone === 'begun'
        const top = isOnTop ? 0 : row.closest('section')!.offsetTop - airAbove
        animateScrollTo(page.current, { top }, { ms: 200 })
      })
    return reaction(() => ({ zone: home.zone, index: home.index }), show, {
      equals: (a, b) => a.zone === b.zone && a.index === b.index,
    })
  }, [home])
  return page
}

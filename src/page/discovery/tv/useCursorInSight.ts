import { compareStructural, reaction } from 'mobx'
import { useEffect, useRef } from 'react'
import { animateScrollTo } from '../../ui/motion'
import { windowLayout } from '../../window/layout'
import type { TvHomeState } from './TvHomeState'

/** A heading doesn't touch the edge. */
const airAbove = 14

/** The answer is for the page, whose rows are marked with `data-zone`. The cursor stays at the left, and the row runs. */
export function useCursorInSight(home: TvHomeState) {
  const page = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const show = ({ zone, index }: { zone: string; index: number }) =>
      requestAnimationFrame(() => {
        const row = page.current?.querySelector<HTMLElement>(`[data-zone=${zone}]`)
        if (!page.current || !row) return
        const cards = row.children as HTMLCollectionOf<HTMLElement>
        const left = (cards[index]?.offsetLeft ?? 0) - (cards[0]?.offsetLeft ?? 0)
        if (zone !== 'hero') animateScrollTo(row, { left }, { ms: home.isRunning ? 0 : 180 })
        const section = row.closest('section')
        const isSeenFromTop =
          !section || section.offsetTop + section.offsetHeight <= page.current.clientHeight
        // What is said where nothing is stays in sight above the first row that can be reached.
        const top = home.isOnTop || isSeenFromTop ? 0 : section.offsetTop - airAbove
        animateScrollTo(page.current, { top }, { ms: 200 })
      })
    const place = () => {
      const { zone, index } = home
      // The large title changes by itself: who has scrolled away with the mouse isn't called back.
      return { zone, index: zone === 'hero' ? 0 : index, width: windowLayout.width }
    }
    return reaction(place, show, { equals: compareStructural })
  }, [home])
  return page
}

import { compareStructural, reaction } from 'mobx'
import { useEffect, useRef } from 'react'
import { animateScrollTo } from '../../ui/motion'
import { windowLayout } from '../../window/layout'
import type { TvHomeState } from './TvHomeState'

/** Space above the heading of the row that the page scrolls to. */
const airAbove = 14

/**
 * Scrolls the page and its rows along with the cursor, keeping the card under the cursor on the left. Returns a ref for
 * the page, whose rows must be marked with `data-zone`.
 */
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
        // In the first row that can be reached, scrolls to the very top, so that messages of empty rows above stay
        // visible.
        const top = home.isOnTop || isSeenFromTop ? 0 : section.offsetTop - airAbove
        animateScrollTo(page.current, { top }, { ms: 200 })
      })
    const place = () => {
      const { zone, index } = home
      // The featured title changes automatically, which mustn't scroll back a page that was scrolled with the mouse.
      return { zone, index: zone === 'hero' ? 0 : index, width: windowLayout.width }
    }
    return reaction(place, show, { equals: compareStructural })
  }, [home])
  return page
}

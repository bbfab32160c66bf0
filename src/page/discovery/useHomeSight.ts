import { computed, reaction } from 'mobx'
import { useEffect } from 'react'
import { isFirstPageCovered } from '../ui/routes'
import { useAppObjects } from '../window/AppObjects'
import { useSection } from '../window/SectionScope'
import type { FeaturedTitles } from './FeaturedTitles'
import type { HomeLists } from './HomeLists'

const refreshMs = 30_000

interface Home {
  lists: Pick<HomeLists, 'follow'>
  featured: Pick<FeaturedTitles, 'followImports'>
  /** Called when the home screen becomes visible or hidden. */
  setSeen(isSeen: boolean): void
  /**
   * Loads what is missing or out of date. Called when the home screen becomes visible, regularly while it is, and when
   * the user's lists change.
   */
  refresh(): void
}

/**
 * Pauses a home screen while another section, page or window hides it. It still refreshes when the user's lists change.
 */
export function useHomeSight(home: Home) {
  const section = useSection()
  const { imports } = useAppObjects()
  useEffect(() => home.featured.followImports(imports), [home, imports])
  useEffect(() => home.lists.follow(() => home.refresh()), [home])
  useEffect(() => {
    const isInFront = computed(() => (section?.isShown ?? true) && !isFirstPageCovered())
    let isSeen = false
    let timer: ReturnType<typeof setInterval> | undefined
    const look = () => {
      const sees = isInFront.get() && document.visibilityState === 'visible'
      if (sees === isSeen) return
      isSeen = sees
      home.setSeen(isSeen)
      clearInterval(timer)
      if (!isSeen) return
      home.refresh()
      timer = setInterval(() => home.refresh(), refreshMs)
    }
    const stopLooking = reaction(() => isInFront.get(), look, { fireImmediately: true })
    document.addEventListener('visibilitychange', look)
    return () => {
      stopLooking()
      document.removeEventListener('visibilitychange', look)
      clearInterval(timer)
      if (isSeen) home.setSeen(false)
    }
  }, [home, section])
}

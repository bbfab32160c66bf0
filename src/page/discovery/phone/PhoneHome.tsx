import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { tmdbDefaultRegion } from '../../../core/discovery/locale'
import type { StreamingPlatform } from '../../../core/discovery/streamingPlatforms'
import { TmdbAttribution } from '../../ui/brand/TmdbAttribution'
import { FocusTarget } from '../../ui/focus'
import { MetallicTitle } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { animateScrollTo, curves } from '../../ui/motion'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout, usesLandscapeLayout } from '../../window/layout'
import { BegunTitles } from '../BegunTitles'
import { useHomeSight } from '../useHomeSight'
import { ContinueWatchingRow } from './ContinueWatchingRow'
import { FeaturedCarousel } from './FeaturedCarousel'
import { HomeRowsBlock } from './HomeRowsBlock'
import { HomeState } from './HomeState'
import styles from './PhoneHome.module.css'
import { PlatformNewsSection, PlatformSelectorStrip } from './platforms'
import { openWhereToWatchSheet } from './whereToWatch/openWhereToWatchSheet'

/** "INICIO" on phones and tablets. */
export const PhoneHome = observer(() => {
  const app = useAppObjects()
  const layout = useDeviceLayout()
  const [home] = useState(() => new HomeState(app))
  const page = useRef<HTMLDivElement>(null)
  const strip = useRef<HTMLDivElement>(null)
  const [begun] = useState(() => new BegunTitles(app, { isTv: false, most: 12 }))
  const showsBegun = usesLandscapeLayout(layout)
  useHomeSight(home)
  useEffect(() => begun.follow(), [begun])
  useEffect(() => {
    void app.device.platform.profile().then(({ locale }) => home.setRegion(tmdbDefaultRegion(locale)))
  }, [app, home])

  const selectPlatform = (platform: StreamingPlatform) => {
    home.selectHomePlatform(platform)
    requestAnimationFrame(() => {
      if (!page.current || !strip.current) return
      const top = strip.current.offsetTop
      animateScrollTo(page.current, { top }, { ms: 400, curve: curves.easeOutCubic })
    })
  }

  return (
    <div ref={page} className={styles.page} data-wide={layout.width >= 700 || undefined}>
      <header className={styles.header}>
        <MetallicTitle text="INICIO" fontSize={layout.width >= 760 ? 19 : 18} letterSpacing={1.8} />
      </header>
      <FeaturedCarousel home={home} />
      {showsBegun && <ContinueWatchingRow begun={begun} />}
      {/* The rest waits until "continue watching" has loaded, which would otherwise push it down. */}
      {(begun.isLoaded || !showsBegun) && (
        <>
          {home.lists.hasKey && (
            <>
              <WhereToWatchEntryTile onSelect={() => void openWhereToWatchSheet()} />
              <p className={styles.source}>Datos facilitados por TMDB · solo informativos</p>
              <div ref={strip}>
                <PlatformSelectorStrip home={home} onSelect={selectPlatform} />
              </div>
              <PlatformNewsSection home={home} />
            </>
          )}
          <HomeRowsBlock home={home} />
          {home.lists.hasKey && <TmdbAttribution />}
        </>
      )}
    </div>
  )
})

const WhereToWatchEntryTile = ({ onSelect }: { onSelect: () => void }) => (
  <FocusTarget label="where_to_watch" className={styles.whereToWatch} onSelect={onSelect}>
    <Icon name="search" size={18} />
    <div className={styles.texts}>
      <strong>¿Dónde lo veo?</strong>
      <small>Busca cualquier película o serie</small>
    </div>
    <span className={styles.arrow}>
      <Icon name="chevronRight" size={14} />
    </span>
  </FocusTarget>
)

/*
 * Chooses what the settings screen shows: the lock view while the settings lock is closed,
 * otherwise the TV menu or a page of sections. The lock is tested before the layout, so it covers
 * both, and neither body is mounted until it opens. The page puts the shared section list into one
 * or two columns and marks each section with its id, which an effect uses to find the one to
 * scroll to.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { SettingsLockView } from '../parental/SettingsLockView'
import { useSettingsLock } from '../parental/useSettingsLock'
import { HeaderIconButton, MetallicTitle, ScreenHeaderBar } from '../ui/frame'
import { curves, scrollIntoPlace } from '../ui/motion'
import { bilingual } from '../window/language'
import { useDeviceLayout } from '../window/layout'
import styles from './SettingsScreen.module.css'
import { type SettingsSection, settingsSections } from './settingsSections'
import { TvSettings } from './TvSettings'

interface Props {
  /** Set if there is a page below to return to. */
  onBack?: () => void
  /** Scrolls to the player's settings. */
  revealPlayerOptions?: boolean
}

/** All settings: a menu with a pane on TVs, two columns on tablets in landscape, otherwise a list. */
export const SettingsScreen = observer(({ onBack, revealPlayerOptions }: Props) => {
  const { tvLayout } = useDeviceLayout()
  const lock = useSettingsLock()
  return (
    <div className={styles.screen}>
      {!tvLayout && (
        <ScreenHeaderBar
          leading={onBack && <HeaderIconButton icon="back" tooltip="Volver" onSelect={onBack} />}
          title={<MetallicTitle text={bilingual('AJUSTES', 'SETTINGS')} fontSize={18} letterSpacing={1.8} />}
        />
      )}
      {lock.isLocked ? (
        <SettingsLockView lock={lock} />
      ) : tvLayout ? (
        <TvSettings />
      ) : (
        <SettingsPage revealPlayerOptions={revealPlayerOptions} />
      )}
    </div>
  )
})

const SettingsPage = ({ revealPlayerOptions }: Pick<Props, 'revealPlayerOptions'>) => {
  const { deviceClass } = useDeviceLayout()
  const page = useRef<HTMLDivElement>(null)
  // Runs after the sections are in the DOM. Because the effect sits here and not in the screen, a
  // locked screen scrolls once it is unlocked and this page mounts.
  useEffect(() => {
    // The selector relies on the `data-section` attribute that `Column` writes. Without the flag
    // or a match, nothing scrolls.
    const options = revealPlayerOptions && page.current?.querySelector('[data-section=player]')
    if (options) scrollIntoPlace(options, 0.08, { ms: 420, curve: curves.easeOutCubic })
  }, [revealPlayerOptions])
  // Both filters test the same flag, so a section lands in exactly one column and keeps its
  // relative order.
  return deviceClass === 'tabletLandscape' ? (
    <div ref={page} className={styles.columns}>
      <Column sections={settingsSections.filter(section => section.isAside)} />
      <Column sections={settingsSections.filter(section => !section.isAside)} />
    </div>
  ) : (
    <div ref={page} className={styles.list}>
      <Column sections={settingsSections} />
    </div>
  )
}

const Column = ({ sections }: { sections: readonly SettingsSection[] }) => (
  <div className={styles.column}>
    {sections.map(({ id, Section }) => (
      <section key={id} data-section={id}>
        <Section />
      </section>
    ))}
  </div>
)

import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { ActiveListButton } from '../../sources/ActiveListButton'
import { FocusNode } from '../../ui/focus'
import { SearchField } from '../../ui/forms/SearchField'
import { HeaderIconButton, MetallicTitle } from '../../ui/frame'
import { MicrophoneButton } from '../../ui/voice/MicrophoneButton'
import { useDeviceLayout, windowLayout } from '../../window/layout'
import styles from './CatalogHeader.module.css'
import type { CatalogScreenState } from './CatalogScreenState'
import { CatalogTabs } from './CatalogTabs'

/** True if the header contains the tabs, because a phone in landscape has no room for a separate row. */
export const hasTabsInHeader = (): boolean => windowLayout.height < 480

/** Title and actions of a catalog screen, or the search field instead. */
export const CatalogHeader = observer(({ screen }: { screen: CatalogScreenState }) => {
  const { traits } = screen
  const { width } = useDeviceLayout()
  const [field] = useState(() => new FocusNode(`${screen.kind}_search`))
  const openSearch = () => {
    screen.openSearch()
    field.focus()
  }
  return screen.isSearchOpen ? (
    <header key="search" className={styles.header}>
      <HeaderSearch screen={screen} node={field} />
      {screen.voice.isListening && <MicrophoneButton voice={screen.voice} />}
      <HeaderIconButton icon="close" tooltip="Cerrar búsqueda" onSelect={screen.closeSearch} />
    </header>
  ) : (
    <header key="title" className={styles.header}>
      <div className={styles.title} data-tabs={hasTabsInHeader() || undefined}>
        <div className={styles.names}>
          <MetallicTitle text={traits.title} fontSize={width >= 760 ? 19 : 18} letterSpacing={1.8} />
          {screen.groupInSight && <p className={styles.group}>{screen.groupInSight}</p>}
        </div>
        {hasTabsInHeader() && <CatalogTabs screen={screen} />}
      </div>
      <MicrophoneButton voice={screen.voice} />
      <HeaderIconButton icon="search" tooltip={traits.searchTooltip} onSelect={openSearch} />
      <ActiveListButton />
    </header>
  )
})

const HeaderSearch = observer(({ screen, node }: { screen: CatalogScreenState; node: FocusNode }) => (
  <SearchField
    node={node}
    isPlain
    className={styles.field}
    value={screen.search}
    onChange={screen.setSearch}
    placeholder={screen.traits.searchHint}
    label={screen.traits.searchTooltip}
  />
))

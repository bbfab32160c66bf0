import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { isOfNetwork } from '../../../core/sources/importProblems'
import { isListMissing } from '../../sources/listActions'
import { ProgressLine } from '../../ui/states/ProgressLine'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout, usesLandscapeLayout } from '../../window/layout'
import { useOpenSection } from '../../window/SectionScope'
import { BottomBar } from './BottomBar'
import { HeaderSearchPill } from './HeaderSearchPill'
import { ListLoadErrorCard } from './ListLoadErrorCard'
import styles from './MainShell.module.css'
import { MainShellState } from './MainShellState'
import { SectionPages } from './SectionPages'
import { SideRail } from './SideRail'
import { StartupOverlay } from './StartupOverlay'
import { mainSections, type ShellPlace } from './sections'

/** The shell for phones and tablets, with the sections in a rail at the side or in a bar at the bottom. */
export const MainShell = observer(({ place }: { place: ShellPlace }) => {
  const objects = useAppObjects()
  const [shell] = useState(() => new MainShellState(objects, place))
  useEffect(() => void shell.start(), [shell])
  useOpenSection(shell.openSection)
  const hasRail = usesLandscapeLayout(useDeviceLayout())
  return (
    <div className={styles.shell} data-rail={hasRail || undefined}>
      {hasRail && <SideRail shell={shell} />}
      <div className={styles.main}>
        <SectionPages
          sections={mainSections}
          shell={shell}
          search={!hasRail && <HeaderSearchPill onSelect={shell.openSearch} />}
          fades={shell.fades}
        />
        {shell.ready && <ImportFailure shell={shell} />}
      </div>
      {!hasRail && <BottomBar shell={shell} />}
      {shell.ready && <ImportLine />}
      <StartupOverlay shell={shell} />
    </div>
  )
})

const ImportLine = observer(() =>
  useAppObjects().imports.isImporting ? (
    <div className={styles.importLine}>
      <ProgressLine thickness={2.5} />
    </div>
  ) : null,
)

const ImportFailure = observer(({ shell }: { shell: MainShellState }) => {
  const objects = useAppObjects()
  const { error, problem } = objects.imports
  if (!error || !isListMissing(objects)) return null
  return (
    <div className={styles.importFailure}>
      <ListLoadErrorCard
        reason={error}
        isNetworkError={problem !== undefined && isOfNetwork(problem)}
        retryCount={shell.retryCount}
        onRetry={shell.retryImport}
        onExploreWithoutList={shell.exploreWithoutList}
        onClose={shell.forgetFailure}
      />
    </div>
  )
})

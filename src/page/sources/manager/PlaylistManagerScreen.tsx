/*
 * Puts the manager's screen together: it creates the manager and its focus nodes, shows a waiting
 * state until the lists are loaded, and then the lists page or the form. `PlaylistManagerScreen`
 * handles layout, keys and the progress overlay, `usePlaylistManager` ties the manager to the
 * app's services and the screen's lifetime, and `Task` picks the page from `formShown`. While an
 * import or a task of the manager is running, the content is inert beneath the overlay.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { GlassCard } from '../../ui/brand/GlassCard'
import { GlowBackdrop } from '../../ui/brand/GlowBackdrop'
import { SecurityFootnote } from '../../ui/brand/SecurityFootnote'
import { WelcomeHeader } from '../../ui/brand/WelcomeHeader'
import { FocusNode, FocusScope, focusAfterFrame } from '../../ui/focus'
import { IntroPanes } from '../../ui/frame'
import { hideErrorSnackBar } from '../../ui/routes'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout, usesLandscapeLayout, windowLayout } from '../../window/layout'
import { useAppResumed } from '../../window/platform/appLifecycle'
import { peekAtClipboard } from '../../window/platform/clipboard'
import { RunningImportOverlay } from '../imports/ImportProgressOverlay'
import { ListsPage } from './ListsPage'
import { ManagerIntro } from './ManagerIntro'
import { ManagerNodes } from './ManagerNodes'
import { managerKeys } from './managerKeys'
import { keepFieldInSight, managerScreen } from './managerScreen'
import { PlaylistManager } from './PlaylistManager'
import styles from './PlaylistManagerScreen.module.css'
import { ProviderFormPage } from './ProviderFormPage'
import { findReceiveList } from './receiveList'

interface Props {
  /**
   * Closes the manager when it was opened as a page. Omitted by the session gate, which shows the next screen by
   * itself.
   */
  onFinished?: () => void
}

/** Where the user adds, switches, edits and deletes lists. The session gate shows it to users without a list. */
export const PlaylistManagerScreen = observer(({ onFinished }: Props) => {
  const { imports } = useAppObjects()
  const layout = useDeviceLayout()
  const { tvLayout } = layout
  // Kept in state so that the nodes stay the same objects across renders; the manager's screen
  // functions hold on to them.
  const [nodes] = useState(() => new ManagerNodes())
  const [content] = useState(() => new FocusNode('playlist_manager'))
  const manager = usePlaylistManager(nodes, onFinished)

  // Both are needed: an import may run without a task of this manager, and the manager is also
  // busy while it reads or stores a list around the import.
  const isCovered = imports.isImporting || manager.busy
  // Inert content can't hold the focus, so the TV layout gets it back once nothing covers the
  // content any more. When the cover appears, an error message still showing is hidden.
  useEffect(() => {
    if (isCovered) hideErrorSnackBar()
    else if (tvLayout) focusAfterFrame(content)
  }, [isCovered, tvLayout, content])

  // This return must stay below the hooks, which React needs to run in the same order on every
  // render.
  if (manager.loading) {
    return (
      <main className={`${styles.screen} ${styles.loading}`}>
        <div className={styles.waiting} role="status">
          <ProgressRing />
          <p>Cargando tus listas…</p>
        </div>
      </main>
    )
  }
  // Asks for the device, not the layout: a large window with the TV layout still gets its way
  // back.
  const task = (
    <Task manager={manager} nodes={nodes} onLeave={windowLayout.isTvDevice ? undefined : onFinished} />
  )
  // The overlay's fallback text is for an import that runs while the manager has no task of its
  // own.
  return (
    <main className={styles.screen} data-tv={tvLayout || undefined}>
      <GlowBackdrop tvLayout={tvLayout} />
      <FocusScope
        node={content}
        className={styles.content}
        inert={isCovered}
        onKey={managerKeys(manager, nodes, tvLayout)}
      >
        {usesLandscapeLayout(layout) ? (
          <IntroPanes tv={tvLayout} className={styles.panes} intro={<ManagerIntro manager={manager} />}>
            {task}
          </IntroPanes>
        ) : (
          task
        )}
      </FocusScope>
      <RunningImportOverlay
        message={manager.busyText ?? 'Importando tu lista…'}
        busy={manager.busy}
        onSendToBack={onFinished}
      />
    </main>
  )
})

/**
 * Creates the manager on the first render and keeps it, together with the services and the
 * `onFinished` of that render.
 */
function usePlaylistManager(nodes: ManagerNodes, onFinished: (() => void) | undefined): PlaylistManager {
  const { device, catalog, imports, setupGate } = useAppObjects()
  const [manager] = useState(
    () =>
      new PlaylistManager({
        data: device.data,
        catalog,
        imports,
        setupGate,
        readClipboard: () => peekAtClipboard(device.platform),
        findReceiveList: () => findReceiveList(device.platform),
        screen: managerScreen(nodes, () => onFinished?.()),
      }),
  )
  // Hands the function returned by `show` to React as the effect's cleanup.
  useEffect(() => manager.show(), [manager])
  // The user may have copied an address in another program.
  useAppResumed(() => void manager.autoPasteProviderFields())
  return manager
}

interface TaskProps {
  manager: PlaylistManager
  nodes: ManagerNodes
  /** Leaves the whole page. Undefined without a page to return to, and on a TV, whose remote has a key for it. */
  onLeave: (() => void) | undefined
}

/** The lists, or the form for one. */
const Task = observer(({ manager, nodes, onLeave }: TaskProps) => {
  // Also the key of the scrolling element below, so switching pages builds a new element and
  // doesn't carry over the old scroll position.
  const { formShown } = manager
  const hasEntries = manager.entries.length > 0
  const layout = useDeviceLayout()
  // Without any list, phones and tablets show only the form, but large windows show it after the lists page.
  const leadsToLists = hasEntries || (layout.tvLayout && !windowLayout.isTvDevice)
  // On a phone without lists, going back from the form means `onLeave`; if that is undefined too,
  // there is no back button. `closeProviderForm` can be passed on its own because the manager
  // binds its methods. Dragging a finger that didn't start on the focused element takes the focus
  // from a text field, so scrolling closes the on-screen keyboard.
  return (
    <div
      key={String(formShown)}
      className={styles.scroll}
      onFocus={formShown ? keepFieldInSight : undefined}
      onTouchMove={({ target }) => target !== document.activeElement && manager.leaveFields()}
    >
      <div className={styles.column}>
        {!usesLandscapeLayout(layout) && !formShown && !hasEntries && <WelcomeHeader />}
        <GlassCard>
          <div className={styles.page}>
            {formShown ? (
              <ProviderFormPage
                manager={manager}
                nodes={nodes}
                onBack={leadsToLists ? manager.closeProviderForm : onLeave}
              />
            ) : (
              <ListsPage manager={manager} nodes={nodes} onBack={onLeave} />
            )}
          </div>
        </GlassCard>
        {!layout.tvLayout && <SecurityFootnote />}
      </div>
    </div>
  )
})

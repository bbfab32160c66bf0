import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { useAppObjects } from '../app/AppObjects'
import { useDeviceLayout } from '../app/layout'
import { peekAtClipboard } from '../app/platform/clipboard'
import { GlassCard } from '../ui/brand/GlassCard'
import { GlowBackdrop } from '../ui/brand/GlowBackdrop'
import { SecurityFootnote } from '../ui/brand/SecurityFootnote'
import { WelcomeHeader } from '../ui/brand/WelcomeHeader'
import { FocusNode, FocusScope, focusAfterFrame } from '../ui/focus'
import { IntroPanes } from '../ui/frame'
import { ImportProgressOverlay, RunningImportOverlay } from './ImportProgressOverlay'
import { ListsPage } from './ListsPage'
import { ManagerIntro } from './ManagerIntro'
import { ManagerNodes } from './ManagerNodes'
import { managerKeys } from './managerKeys'
import { keepFieldInSight, managerScreen } from './managerScreen'
import { PlaylistManager } from './PlaylistManager'
import styles from './PlaylistManagerScreen.module.css'
import { ProviderFormPage } from './ProviderFormPage'
import { receiveList } from './receiveList'

interface Props {
  /** Closes the page that was opened for it. Without one the session gate goes on by itself. */
  onFinished?: () => void
}

/** Where the user adds, switches, edits and deletes lists; the session gate shows it to who has none yet. */
export const PlaylistManagerScreen = observer(({ onFinished }: Props) => {
  const { device, providerList, catalog, imports, setupGate } = useAppObjects()
  const { tvLayout, deviceClass } = useDeviceLayout()
  const [nodes] = useState(() => new ManagerNodes())
  const [content] = useState(() => new FocusNode('playlist_manager'))
  const [manager] = useState(
    () =>
      new PlaylistManager({
        data: device.data,
        providerList,
        catalog,
        imports,
        setupGate,
        readClipboard: () => peekAtClipboard(device.platform),
        receiveList,
        screen: managerScreen(nodes, () => onFinished?.()),
      }),
  )
  useEffect(() => manager.show(), [manager])
  useEffect(() => {
    const look = () => void manager.autoPasteProviderFields()
    window.addEventListener('focus', look)
    return () => window.removeEventListener('focus', look)
  }, [manager])

  const isCovered = imports.isImporting || manager.busy
  useEffect(() => {
    if (!isCovered && tvLayout) focusAfterFrame(content)
  }, [isCovered, tvLayout, content])

  if (manager.loading) {
    return (
      <main className={`${styles.screen} ${styles.loading}`}>
        <ImportProgressOverlay progress={0} message="Cargando tus listas…" />
      </main>
    )
  }

  const hasEntries = manager.entries.length > 0
  const backFromForm = hasEntries ? manager.closeProviderForm : undefined
  // A TV has a key for it.
  const leave = tvLayout ? undefined : onFinished
  const page = manager.formShown ? (
    <ProviderFormPage manager={manager} nodes={nodes} onBack={backFromForm ?? leave} />
  ) : (
    <ListsPage manager={manager} nodes={nodes} onBack={leave} />
  )
  const card = (
    <div
      className={styles.scroll}
      onFocus={manager.formShown ? keepFieldInSight : undefined}
      onTouchMove={manager.leaveFields}
    >
      <div className={styles.column}>
        {deviceClass !== 'tabletLandscape' && !tvLayout && !manager.formShown && !hasEntries && (
          <WelcomeHeader />
        )}
        <GlassCard>
          <div key={String(manager.formShown)} className={styles.page}>
            {page}
          </div>
        </GlassCard>
        {!tvLayout && <SecurityFootnote />}
      </div>
    </div>
  )
  return (
    <main className={styles.screen} data-tv={tvLayout || undefined}>
      <GlowBackdrop tvLayout={tvLayout} />
      <FocusScope
        node={content}
        className={styles.content}
        inert={isCovered}
        onKey={managerKeys(manager, nodes, tvLayout)}
      >
        {tvLayout || deviceClass === 'tabletLandscape' ? (
          <IntroPanes tv={tvLayout} className={styles.panes} intro={<ManagerIntro manager={manager} />}>
            {card}
          </IntroPanes>
        ) : (
          card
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

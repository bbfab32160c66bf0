import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { GlassCard } from '../../ui/brand/GlassCard'
import { SecurityFootnote } from '../../ui/brand/SecurityFootnote'
import { WelcomeHeader } from '../../ui/brand/WelcomeHeader'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { SourceTypeSelector } from '../../ui/forms/SourceTypeSelector'
import { replaceSnackBar } from '../../ui/routes'
import { useAppObjects } from '../../window/AppObjects'
import { useDeviceLayout } from '../../window/layout'
import { RunningImportOverlay } from '../imports/ImportProgressOverlay'
import { FirstListSetup } from './FirstListSetup'
import { ManagerHeading } from './ManagerHeading'
import { ManagerNodes } from './ManagerNodes'
import styles from './PlaylistManagerScreen.module.css'
import formStyles from './ProviderFormPage.module.css'
import { SourceFields } from './SourceFields'
import { SourceKindCards } from './SourceKindCards'

/** For users who explored without a list and now want one: asks for its source, and nothing else. */
export const FirstListSetupScreen = observer(({ onFinished }: { onFinished: () => void }) => {
  const { device, imports, setupGate } = useAppObjects()
  const { tvLayout } = useDeviceLayout()
  const [nodes] = useState(() => new ManagerNodes())
  const [setup] = useState(
    () =>
      new FirstListSetup({
        data: device.data,
        imports,
        setupGate,
        tellError: message => replaceSnackBar(message, { error: true }),
        close: onFinished,
      }),
  )
  useEffect(() => setup.show(), [setup])
  const { fields, busy, canImport } = setup
  const chooseKind = (isM3u: boolean) => setup.change({ isM3u })
  return (
    <main className={styles.screen}>
      <div className={styles.scroll} inert={busy}>
        <div className={styles.column}>
          <WelcomeHeader />
          <GlassCard>
            <div className={formStyles.form}>
              <ManagerHeading
                onBack={onFinished}
                node={nodes.places.back}
                overline="Primera lista"
                title="Configura tu proveedor IPTV"
                subtitle="Introduce M3U o credenciales Xtream"
              />
              {tvLayout ? (
                <SourceKindCards isM3u={fields.isM3u} onChoose={chooseKind} nodes={nodes} disabled={busy} />
              ) : (
                <SourceTypeSelector
                  isM3u={fields.isM3u}
                  onM3u={() => chooseKind(true)}
                  onXtream={() => chooseKind(false)}
                  enabled={!busy}
                />
              )}
              <SourceFields
                fields={fields}
                onChange={setup.change}
                nodes={nodes.places}
                onSubmit={() => nodes.places.save.focus()}
                disabled={busy}
                eyeShowsAction
              />
              <p className={formStyles.hint}>Puedes bloquear la reproducción +18 con PIN en Ajustes.</p>
              <div className={formStyles.save} data-ready={canImport || undefined}>
                <FormActionButton
                  label="Importar lista"
                  node={nodes.places.save}
                  onSelect={canImport ? setup.importFirstList : undefined}
                />
              </div>
            </div>
          </GlassCard>
          <SecurityFootnote />
        </div>
      </div>
      {busy && <RunningImportOverlay message="Conectando al servidor…" busy />}
    </main>
  )
})

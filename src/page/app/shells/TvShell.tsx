import { observer } from 'mobx-react-lite'
import { useEffect, useLayoutEffect, useState } from 'react'
import { RunningImportOverlay } from '../../sources/imports/ImportProgressOverlay'
import { AppDialog } from '../../ui/dialogs'
import { FocusNode, FocusScope, firstHandler, onKeys, onText, ShellScopeContext } from '../../ui/focus'
import { TvSafeArea } from '../../ui/frame'
import { onClosedByBack, openDialog, replaceSnackBar } from '../../ui/routes'
import { ProgressLine } from '../../ui/states/ProgressLine'
import { useAppObjects } from '../../window/AppObjects'
import { bilingual } from '../../window/language'
import { useLaunchScreenEnd } from '../../window/launchScreen'
import { useOpenSection } from '../../window/SectionScope'
import { SectionPages } from './SectionPages'
import { type ShellPlace, tvSections } from './sections'
import styles from './TvShell.module.css'
import { TvShellState } from './TvShellState'
import { TvTabBar } from './TvTabBar'

const longestLaunchMs = 2500

/** The shell for the TV layout, with the sections in a bar at the top, controlled with the remote. */
export const TvShell = observer(({ place }: { place: ShellPlace }) => {
  const [shell] = useState(() => new TvShellState(place))
  useEffect(() => onClosedByBack(shell.forgetSuppressedBack), [shell])
  // Runs before the page's own effects, which may then move the focus, for example to the channel that is playing.
  useLayoutEffect(() => shell.focusTopNavigation(), [shell])
  useOpenSection(shell.openSection)
  // Removes the launch screen after 2.5 s at the latest. Usually, the home screen removes it earlier, when its first
  // titles have loaded.
  useLaunchScreenEnd(false, longestLaunchMs)
  const back = () => shell.onBack() && void askToLeave()
  const keys = firstHandler(onKeys({ back }), onText(shell.searchFor))
  const { isImporting } = useAppObjects().imports
  const [isInBackground, setInBackground] = useState(false)
  const isCovered = isImporting && !isInBackground
  useEffect(() => {
    if (!isImporting) setInBackground(false)
  }, [isImporting])

  return (
    <ShellScopeContext value={shell}>
      <div className={styles.shell}>
        <TvSafeArea>
          <FocusScope node={shell.node} inert={isCovered} className={styles.column} onKey={keys}>
            <TvTabBar shell={shell} />
            <SectionPages sections={tvSections} shell={shell} pageNodes={shell.pages} />
            {isImporting && isInBackground && (
              <div className={styles.importLine}>
                <ProgressLine thickness={2.5} />
              </div>
            )}
          </FocusScope>
        </TvSafeArea>
        {isCovered && <ImportCover shell={shell} onSendToBack={() => setInBackground(true)} />}
      </div>
    </ShellScopeContext>
  )
})

/** Covers the shell with the progress of an import, until it ends or the viewer sends it to the background. */
function ImportCover({ shell, onSendToBack }: { shell: TvShellState; onSendToBack: () => void }) {
  const [cover] = useState(() => new FocusNode('tv_import'))
  useLayoutEffect(
    () => () => {
      if (cover.containsFocus) shell.node.focus()
    },
    [cover, shell],
  )
  return (
    <FocusScope node={cover} className={styles.cover} onKey={onKeys({ back: onSendToBack })}>
      <RunningImportOverlay
        message={bilingual('Importando tu lista…', 'Importing your list…')}
        unit={bilingual('registros', 'records')}
        onSendToBack={onSendToBack}
      />
    </FocusScope>
  )
}

async function askToLeave() {
  const leaves = await openDialog<boolean>(close => (
    <AppDialog
      plain
      title={bilingual('¿Salir de la aplicación?', 'Exit the app?')}
      actions={[
        {
          label: bilingual('Cancelar', 'Cancel'),
          onSelect: () => close(false),
          primary: true,
          autofocus: true,
        },
        { label: bilingual('Salir', 'Exit'), onSelect: () => close(true) },
      ]}
    />
  ))
  if (!leaves) return
  window.close()
  // `close` has no effect in an ordinary browser tab, so the user is told to close it.
  setTimeout(
    () => replaceSnackBar(bilingual('Cierra esta pestaña para salir', 'Close this tab to leave')),
    500,
  )
}

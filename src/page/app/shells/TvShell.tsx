import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { AppDialog } from '../../ui/dialogs'
import { FocusScope, onKeys, ShellScopeContext } from '../../ui/focus'
import { TvSafeArea } from '../../ui/frame'
import { onClosedByBack, openDialog } from '../../ui/routes'
import { bilingual } from '../language'
import { SectionPages } from './SectionPages'
import { type ShellPlace, tvSections } from './sections'
import styles from './TvShell.module.css'
import { TvShellState } from './TvShellState'
import { TvTabBar } from './TvTabBar'

/** The frame of the TV layout: sections in a bar on top, driven by the remote. */
export const TvShell = observer(({ place }: { place: ShellPlace }) => {
  const [shell] = useState(() => new TvShellState(place))
  useEffect(() => onClosedByBack(shell.forgetSuppressedBack), [shell])
  useEffect(shell.focusTopNavigation, [shell])
  const back = () => shell.onBack() && void askToLeave()

  return (
    <ShellScopeContext value={shell}>
      <div className={styles.shell}>
        <TvSafeArea>
          <FocusScope label="tv_shell" className={styles.column} onKey={onKeys({ back })}>
            <TvTabBar shell={shell} />
            <SectionPages sections={tvSections} shell={shell} pageNodes={shell.pages} />
          </FocusScope>
        </TvSafeArea>
      </div>
    </ShellScopeContext>
  )
})

async function askToLeave() {
  const leaves = await openDialog<boolean>(close => (
    <AppDialog
      plain
      title={bilingual('¿Salir de la aplicación?', 'Exit the app?')}
      actions={[
        {
          label: bilingual('Cancelar', 'Cancel'),
          onPressed: () => close(false),
          primary: true,
          autofocus: true,
        },
        { label: bilingual('Salir', 'Exit'), onPressed: () => close(true) },
      ]}
    />
  ))
  if (leaves) window.close()
}

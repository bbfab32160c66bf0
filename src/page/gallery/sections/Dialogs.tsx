/*
 * Shows dialogs in two ways. Some are rendered directly in the page, where their actions do
 * nothing, so that their looks can be compared. Others open for real from buttons: a confirmation,
 * an options sheet and two snack bars. Below them, a group pattern row works on local state, and
 * filter buttons and sheet rows are shown as focused.
 */
import { useState } from 'react'
import type { GroupPatternMode } from '../../../core/groups/patternMode'
import { GroupPatternRow } from '../../library/groups/GroupPatternRow'
import { AppDialog, GroupFilterToggleButton, showConfirmDialog, TvSheetOptionRow } from '../../ui/dialogs'
import { FocusNodePool } from '../../ui/focus'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { ExternalLinkDialog } from '../../ui/links/ExternalLinkDialog'
import { openSheet, showSnackBar } from '../../ui/routes'
import { bilingual } from '../../window/language'
import styles from '../gallery.module.css'
import { Show } from '../Show'

/**
 * The confirmation takes this whole object, while the dialog drawn in the page borrows only its
 * title and message. A change of text therefore shows in both.
 */
const remove = {
  title: 'Quitar de Continuar',
  message: '«Puerto Ceniza» se quitará de Continuar y Recientes.',
  confirm: 'Quitar',
  cancel: 'Cancelar',
  destructive: true,
}

/**
 * Opens the confirmation, waits for the answer and reports it in a snack bar.
 */
async function ask() {
  const answer = await showConfirmDialog(remove)
  // The test for undefined comes first because undefined and false are both falsy. Without it, a
  // dialog closed without an answer would be reported as 'Cancelado', like an explicit no.
  showSnackBar(answer === undefined ? '…' : answer ? 'Eliminado de favoritos' : 'Cancelado', {
    icon: 'success',
  })
}

/**
 * `Show` marks the `[data-focus]` elements inside it when it mounts. The legal notice and the rows
 * at the end thus get the focused state together, which real focus could not give to several
 * elements at once.
 */
export const Dialogs = () => {
  // The initializer runs once, so the pool and its nodes outlast later renders. Each element takes
  // an index of its own: 0 and 1 for the pattern row, 2 for the selected toggle button and 3 for
  // the unselected one.
  const [nodes] = useState(() => new FocusNodePool('dialogs'))
  const [mode, setMode] = useState<GroupPatternMode>('include')
  // Makes a handler that sets the given mode, or 'none' if that mode is already set. From
  // 'include', the include button leads to 'none' and the exclude button to 'exclude'. A single
  // value for both keeps them from being on together.
  const toggle = (to: GroupPatternMode) => () => setMode(mode === to ? 'none' : to)
  return (
    <div className={styles.column}>
      <div className={styles.shadowRoom}>
        <AppDialog
          title={remove.title}
          message={remove.message}
          actions={[
            { label: 'Cancelar', onSelect: () => {} },
            { label: 'Quitar', destructive: true, onSelect: () => {} },
          ]}
        />
      </div>
      <div className={styles.shadowRoom}>
        <ExternalLinkDialog
          url="https://www.max.example/puerto-ceniza"
          label="Max"
          onCopy={() => showSnackBar('URL copiada')}
          close={() => {}}
        />
      </div>
      <div className={styles.shadowRoom}>
        <AppDialog
          plain
          title={bilingual('¿Salir de la aplicación?', 'Exit the app?')}
          actions={[
            { label: bilingual('Cancelar', 'Cancel'), primary: true, onSelect: () => {} },
            { label: bilingual('Salir', 'Exit'), onSelect: () => {} },
          ]}
        />
        <Show state="focus">
          <AppDialog
            compact
            icon="legal"
            title="Aviso legal"
            message="Usa solo listas a las que tengas derecho."
            actions={[{ label: 'Entiendo y acepto', filled: true, onSelect: () => {} }]}
          />
        </Show>
      </div>
      <div className={styles.states}>
        <FormActionButton label={bilingual('Preguntar', 'Ask')} onSelect={ask} />
        <FormActionButton
          label={bilingual('Opciones', 'Options')}
          variant="outlined"
          onSelect={() => openSheet(close => <Options close={close} />)}
        />
        <FormActionButton
          label={bilingual('Avisar', 'Tell')}
          variant="outlined"
          onSelect={() => showSnackBar('Añadido a favoritos ❤️', { icon: 'success' })}
        />
        <FormActionButton
          label={bilingual('Fallar', 'Fail')}
          variant="outlined"
          onSelect={() => showSnackBar('Introduce un email válido.', { icon: 'error', error: true })}
        />
      </div>
      <GroupPatternRow
        pattern="ES"
        matchCount={42}
        mode={mode}
        includeNode={nodes.nodeAt(0)}
        excludeNode={nodes.nodeAt(1)}
        onInclude={toggle('include')}
        onExclude={toggle('exclude')}
        onIncludeKey={() => false}
        onExcludeKey={() => false}
      />
      <div className={styles.row}>
        {[false, true].map(selected => (
          <Show key={String(selected)} state="focus">
            <GroupFilterToggleButton
              label="Excluir"
              color="var(--favorite)"
              selected={selected}
              node={nodes.nodeAt(selected ? 2 : 3)}
              onSelect={() => {}}
              onKey={() => false}
            />
          </Show>
        ))}
        {(['ivory', 'accent'] as const).map(tone => (
          <Show key={tone} state="focus">
            <TvSheetOptionRow icon="play" label="Ver canal ahora" tone={tone} onSelect={() => {}} />
          </Show>
        ))}
      </div>
    </div>
  )
}

/**
 * Content of the options sheet. Each row just closes it, and the first asks for the focus as the
 * sheet opens. This constant can stand below its use because it is read only when the button is
 * pressed, after the module has loaded.
 */
const Options = ({ close }: { close: () => void }) => (
  <div className={styles.sheet}>
    <TvSheetOptionRow icon="play" label="Ver canal ahora" autofocus onSelect={close} />
    <TvSheetOptionRow
      icon="favorite"
      iconColor="var(--favorite)"
      label="Quitar de Mis Canales"
      onSelect={close}
    />
    <TvSheetOptionRow icon="close" label="Cerrar" onSelect={close} />
  </div>
)

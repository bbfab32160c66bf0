import { useState } from 'react'
import type { GroupPatternMode } from '../../../core/screens'
import { bilingual } from '../../app/language'
import { GroupPatternRow } from '../../library/GroupPatternRow'
import { AppDialog, showConfirmDialog, TvDialogButton, TvSheetOptionRow } from '../../ui/dialogs'
import { FocusNodePool } from '../../ui/focus'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { openSheet, showSnackBar } from '../../ui/routes'
import styles from '../gallery.module.css'
import { Show } from '../Show'

const remove = {
  title: 'Quitar de Continuar',
  message: '«Puerto Ceniza» se quitará de Continuar y Recientes.',
  confirm: 'Quitar',
  cancel: 'Cancelar',
  destructive: true,
}

async function ask() {
  const answer = await showConfirmDialog(remove)
  showSnackBar(answer === undefined ? '…' : answer ? 'Eliminado de favoritos' : 'Cancelado', {
    icon: 'success',
  })
}

export const Dialogs = () => {
  const [nodes] = useState(() => new FocusNodePool('dialogs'))
  const [mode, setMode] = useState<GroupPatternMode>('include')
  const toggle = (to: GroupPatternMode) => () => setMode(mode === to ? 'none' : to)
  return (
    <div className={styles.column}>
      <div className={styles.shadowRoom}>
        <AppDialog
          title={remove.title}
          message={remove.message}
          actions={[
            { label: 'Cancelar', onPressed: () => {} },
            { label: 'Quitar', destructive: true, onPressed: () => {} },
          ]}
        />
      </div>
      <div className={styles.states}>
        <FormActionButton label={bilingual('Preguntar', 'Ask')} onPressed={ask} />
        <FormActionButton
          label={bilingual('Opciones', 'Options')}
          variant="outlined"
          onPressed={() => openSheet(close => <Options close={close} />)}
        />
        <FormActionButton
          label={bilingual('Avisar', 'Tell')}
          variant="outlined"
          onPressed={() => showSnackBar('Añadido a favoritos ❤️', { icon: 'success' })}
        />
        <FormActionButton
          label={bilingual('Fallar', 'Fail')}
          variant="outlined"
          onPressed={() => showSnackBar('Introduce un email válido.', { icon: 'error', error: true })}
        />
      </div>
      <div>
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
          <TvDialogButton label="Guardar" primary onPressed={() => {}} />
          <Show state="focus">
            <TvDialogButton label="Guardar" primary onPressed={() => {}} />
          </Show>
          <TvDialogButton label="Cancelar" onPressed={() => {}} />
          <TvDialogButton label="Activar filtro" primary />
        </div>
      </div>
    </div>
  )
}

const Options = ({ close }: { close: () => void }) => (
  <div className={styles.sheet}>
    <TvSheetOptionRow icon="play" label="Ver canal ahora" autofocus onPressed={close} />
    <TvSheetOptionRow
      icon="favourite"
      iconColor="var(--favourite)"
      label="Quitar de Mis Canales"
      onPressed={close}
    />
    <TvSheetOptionRow icon="close" label="Cerrar" onPressed={close} />
  </div>
)

import { PanelActionButton, TvDetailsButton } from '../../ui/buttons'
import { TvDialogButton } from '../../ui/dialogs'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { TextButton } from '../../ui/forms/TextButton'
import { EachState } from '../EachState'
import styles from '../gallery.module.css'
import { Show } from '../Show'

const nothing = () => {}

export const Buttons = () => (
  <div className={styles.states}>
    <EachState>
      {(node, off) => (
        <FormActionButton node={node} label="Añadir" icon="add" onPressed={off ? undefined : nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <FormActionButton
          node={node}
          label="Escanear"
          icon="qrCode"
          variant="outlined"
          onPressed={off ? undefined : nothing}
        />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TvDetailsButton
          node={node}
          icon="play"
          label="Ver ahora"
          variant="primary"
          enabled={!off}
          onPressed={nothing}
        />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TvDetailsButton node={node} icon="trailer" label="Tráiler" enabled={!off} onPressed={nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TvDetailsButton node={node} icon="favourite" label="FAV" active enabled={!off} onPressed={nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TvDialogButton node={node} label="Guardar" primary onPressed={off ? undefined : nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => <TvDialogButton node={node} label="Cancelar" onPressed={off ? undefined : nothing} />}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TextButton node={node} label="¿Has olvidado la contraseña?" disabled={off} onPressed={nothing} />
      )}
    </EachState>
    <Show caption="busy">
      <FormActionButton label="Entrar" busy onPressed={nothing} />
    </Show>
    <PanelActionButton icon="favourite" label="En favoritos" color="#ff5252" onPressed={nothing} />
    <PanelActionButton icon="trailer" label="Tráiler" onPressed={nothing} />
    <PanelActionButton icon="download" label="Preparando" />
  </div>
)

/*
 * Shows the button components in rows of four: plain, focused, pressed and disabled. For each row,
 * `EachState` calls the child function once per state, with a focus node from that row's own pool
 * and a flag that is true for the disabled one. The first row carries the captions, and the later
 * rows are silent so as not to repeat them. A busy button and three panel buttons follow without
 * such variants.
 */
import { PanelActionButton, TvDetailsButton } from '../../ui/buttons'
import { TvDialogButton } from '../../ui/dialogs'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { TextButton } from '../../ui/forms/TextButton'
import { EachState } from '../EachState'
import styles from '../gallery.module.css'
import { Show } from '../Show'

/**
 * A handler that does nothing but has to exist: several buttons below are shown as disabled by
 * leaving `onSelect` undefined, so their enabled variants need a function.
 */
const nothing = () => {}

/**
 * The flag `off` reaches the components in different ways. `FormActionButton` and `TvDialogButton`
 * lose their `onSelect`, `TvDetailsButton` gets `enabled={!off}`, and `TextButton` gets
 * `disabled`. A new row must use the way its component understands.
 */
export const Buttons = () => (
  <div className={styles.states}>
    <EachState>
      {(node, off) => (
        <FormActionButton node={node} label="Añadir" icon="add" onSelect={off ? undefined : nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <FormActionButton
          node={node}
          label="Escanear"
          icon="qrCode"
          variant="outlined"
          onSelect={off ? undefined : nothing}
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
          onSelect={nothing}
        />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TvDetailsButton node={node} icon="trailer" label="Tráiler" enabled={!off} onSelect={nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TvDetailsButton node={node} icon="favorite" label="FAV" active enabled={!off} onSelect={nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TvDialogButton node={node} label="Guardar" primary onSelect={off ? undefined : nothing} />
      )}
    </EachState>
    <EachState silent>
      {(node, off) => <TvDialogButton node={node} label="Cancelar" onSelect={off ? undefined : nothing} />}
    </EachState>
    <EachState silent>
      {(node, off) => (
        <TextButton node={node} label="¿Has olvidado la contraseña?" disabled={off} onSelect={nothing} />
      )}
    </EachState>
    <Show caption="busy">
      <FormActionButton label="Entrar" busy onSelect={nothing} />
    </Show>
    <PanelActionButton icon="favorite" label="En favoritos" color="#ff5252" onSelect={nothing} />
    <PanelActionButton icon="trailer" label="Tráiler" onSelect={nothing} />
    <PanelActionButton icon="download" label="Preparando" />
  </div>
)

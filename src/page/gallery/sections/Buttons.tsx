import type { ComponentProps } from 'react'
import { PanelActionButton } from '../../ui/buttons'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import styles from '../gallery.module.css'
import { Show } from '../Show'

const nothing = () => {}

export const Buttons = () => (
  <div className={styles.states}>
    <ButtonStates label="Añadir" icon="add" variant="filled" />
    <ButtonStates label="Escanear" icon="qrCode" variant="outlined" />
    <Show caption="busy">
      <FormActionButton label="Entrar" busy onPressed={nothing} />
    </Show>
    <PanelActionButton icon="favourite" label="En favoritos" color="#ff5252" onPressed={nothing} />
    <PanelActionButton icon="trailer" label="Tráiler" onPressed={nothing} />
    <PanelActionButton icon="download" label="Preparando" />
  </div>
)

const ButtonStates = (look: Pick<ComponentProps<typeof FormActionButton>, 'label' | 'icon' | 'variant'>) => (
  <>
    <Show caption="plain">
      <FormActionButton {...look} onPressed={nothing} />
    </Show>
    <Show state="focus" caption="focused">
      <FormActionButton {...look} onPressed={nothing} />
    </Show>
    <Show state="press" caption="pressed">
      <FormActionButton {...look} onPressed={nothing} />
    </Show>
    <Show caption="disabled">
      <FormActionButton {...look} onPressed={undefined} />
    </Show>
  </>
)

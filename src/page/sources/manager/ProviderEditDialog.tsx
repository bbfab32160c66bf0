import { useEffect, useRef, useState } from 'react'
import type { IptvProvider } from '../../../core/catalog'
import { AppDialog } from '../../ui/dialogs'
import { FocusNode } from '../../ui/focus'
import { FormField } from '../../ui/forms/FormField'
import { Icon } from '../../ui/icons/Icon'
import { type Close, openDialog } from '../../ui/routes'
import styles from './ProviderEditDialog.module.css'
import { fieldsOf, type ProviderFields } from './providerFields'
import { SourceFields } from './SourceFields'

/** Validates and stores the input; false if something is missing. See `isSourceComplete`, `storedFields`. */
type SaveFields = (fields: ProviderFields) => Promise<boolean>

const title = 'Editar lista'

/** Opens a dialog to change the name and source of a stored list. Returns true if they were saved. */
export const openProviderEditDialog = async (provider: IptvProvider, onSave: SaveFields): Promise<boolean> =>
  (await openDialog<boolean>(
    close => <ProviderEditDialog provider={provider} onSave={onSave} close={close} />,
    { label: title },
  )) === true

interface Props {
  provider: IptvProvider
  onSave: SaveFields
  close: Close<boolean>
}

const newNodes = () => ({
  name: new FocusNode('ep_name'),
  source: new FocusNode('ep_url'),
  user: new FocusNode('ep_user'),
  password: new FocusNode('ep_pass'),
  save: new FocusNode('ep_save'),
})

const ProviderEditDialog = ({ provider, onSave, close }: Props) => {
  const [fields, setFields] = useState(() => fieldsOf(provider))
  const [error, setError] = useState<string>()
  const [nodes] = useState(newNodes)
  const isSaving = useRef(false)
  useEffect(() => nodes.name.focus(), [nodes])

  const change = (changes: Partial<ProviderFields>) => setFields(current => ({ ...current, ...changes }))
  const save = async () => {
    if (isSaving.current) return
    isSaving.current = true
    setError(undefined)
    try {
      if (await onSave(fields)) return close(true)
      setError('Completa todos los campos obligatorios.')
    } catch {
      setError('No se pudo guardar la lista.')
    } finally {
      isSaving.current = false
    }
  }
  return (
    <AppDialog
      title={title}
      content={
        <div className={styles.fields}>
          <FormField
            typed
            label="Nombre"
            hint=""
            icon="playlist"
            value={fields.name}
            onChange={name => change({ name })}
            onSubmit={() => nodes.source.focus()}
            submitKey="next"
            node={nodes.name}
          />
          <SourceFields
            typed
            fields={fields}
            onChange={change}
            labels={{ url: 'URL', server: 'Host/URL' }}
            nodes={{ ...nodes, url: nodes.source, server: nodes.source }}
            onSubmit={() => nodes.save.focus()}
          />
        </div>
      }
      condition={
        error && (
          <p className={styles.error} role="alert">
            <Icon name="error" size={16} />
            {error}
          </p>
        )
      }
      actions={[
        { label: 'Cancelar', onSelect: () => close(false) },
        { label: 'Guardar', onSelect: save, primary: true, node: nodes.save },
      ]}
    />
  )
}

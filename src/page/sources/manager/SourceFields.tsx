import type { FocusNode } from '../../ui/focus'
import { FormField } from '../../ui/forms/FormField'
import type { ProviderFields } from './providerFields'
import styles from './SourceFields.module.css'

type SourceField = 'url' | 'server' | 'user' | 'password'

interface Props {
  fields: ProviderFields
  onChange: (fields: Partial<ProviderFields>) => void
  nodes: Record<SourceField, FocusNode>
  /** Called on Enter in the last field: see `onSubmit` of `FormField`. */
  onSubmit: () => void
  labels?: { url: string; server: string }
  disabled?: boolean
  /** See `FormField`. */
  typed?: boolean
  eyeShowsAction?: boolean
}

const usualLabels = { url: 'URL de la lista M3U', server: 'Servidor' }

/** Where a list comes from: its address, or the three parts of an account. */
export const SourceFields = ({
  fields,
  onChange,
  nodes,
  onSubmit,
  labels = usualLabels,
  disabled,
  typed,
  eyeShowsAction,
}: Props) => {
  const shared = { disabled, typed }
  if (fields.isM3u) {
    return (
      <FormField
        {...shared}
        label={labels.url}
        hint="https://..."
        kind="url"
        icon="link"
        value={fields.m3uUrl}
        onChange={m3uUrl => onChange({ m3uUrl })}
        onSubmit={onSubmit}
        submitKey="done"
        node={nodes.url}
        lines={3}
      />
    )
  }
  return (
    <div className={styles.account} data-typed={typed || undefined}>
      <FormField
        {...shared}
        label={labels.server}
        hint="http://..."
        kind="url"
        icon="link"
        value={fields.server}
        onChange={server => onChange({ server })}
        onSubmit={() => nodes.user.focus()}
        submitKey="next"
        node={nodes.server}
        lines={3}
      />
      <FormField
        {...shared}
        label="Usuario"
        hint=""
        icon="person"
        value={fields.user}
        onChange={user => onChange({ user })}
        onSubmit={() => nodes.password.focus()}
        submitKey="next"
        node={nodes.user}
      />
      <FormField
        {...shared}
        label="Contraseña"
        eyeShowsAction={eyeShowsAction}
        hint=""
        kind="password"
        icon="lock"
        value={fields.password}
        onChange={password => onChange({ password })}
        onSubmit={onSubmit}
        submitKey="done"
        node={nodes.password}
      />
    </div>
  )
}

import { observer } from 'mobx-react-lite'
import { bilingual } from '../../window/language'
import { type FocusNode, FocusTarget, onKeys } from '../focus'
import { SearchField } from '../forms/SearchField'
import { hapticLight } from '../haptics'
import { Icon } from '../icons/Icon'
import styles from './TextFilterField.module.css'

interface Props {
  value: string
  onChange: (text: string) => void
  onSubmit: () => void
  /** False while listening or searching. */
  enabled: boolean
  node?: FocusNode
}

/** A text field for typing a request instead of speaking it. */
export const TextFilterField = observer(({ value, onChange, onSubmit, enabled, node }: Props) => {
  const submit = () => {
    if (!enabled) return
    hapticLight()
    onSubmit()
  }
  const search = bilingual('Buscar', 'Search')
  return (
    <SearchField
      isPlain
      node={node}
      value={value}
      onChange={onChange}
      onKey={onKeys({ ok: submit })}
      disabled={!enabled}
      placeholder={bilingual('Filtrar...', 'Filter...')}
      label="Búsqueda por texto en tu catálogo"
    >
      <FocusTarget
        label="text_filter_search"
        className={styles.search}
        onSelect={submit}
        disabled={!enabled}
        aria-label={search}
        title={search}
      >
        <Icon name="search" size={20} />
      </FocusTarget>
    </SearchField>
  )
})

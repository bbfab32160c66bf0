/*
 * Shows a controlled text input with a search button beside it. The text belongs to the parent:
 * typing reports it through onChange, and submitting passes no text, so the parent uses the value
 * it already holds. The OK key on the input and a press on the button both end in the same submit
 * function.
 */
import { observer } from 'mobx-react-lite'
import { type FocusNode, FocusTarget, onKeys, useFocusTarget } from '../../ui/focus'
import { hapticLight } from '../../ui/haptics'
import { Icon } from '../../ui/icons/Icon'
import { bilingual } from '../../window/language'
import styles from './TextFilterField.module.css'

interface Props {
  value: string
  onChange: (text: string) => void
  onSubmit: () => void
  /** While something is heard or looked for, nothing can be typed. */
  enabled: boolean
  node?: FocusNode
  /** Left and right of it, in pixels. */
  horizontalPadding?: number
}

/** A request typed instead of spoken. */
export const TextFilterField = observer(
  ({ value, onChange, onSubmit, enabled, node, horizontalPadding = 0 }: Props) => {
    // The check for enabled stands here so that it covers both ways of submitting, whatever the
    // disabled elements let through. The text itself is not examined, so an empty one is submitted
    // as well.
    const submit = () => {
      if (!enabled) return
      hapticLight()
      onSubmit()
    }
    // The result is spread onto the input, which makes the input itself the focus target; a node
    // given by the parent is handed on to it.
    const target = useFocusTarget({ node, label: 'text_filter', onKey: onKeys({ ok: submit }) })
    const search = bilingual('Buscar', 'Search')
    return (
      <div style={{ padding: `0 ${horizontalPadding}px` }}>
        <div className={styles.field} data-disabled={!enabled || undefined}>
          <input
            {...target}
            value={value}
            onChange={event => onChange(event.target.value)}
            disabled={!enabled}
            placeholder={bilingual('Filtrar...', 'Filter...')}
            aria-label="Búsqueda por texto en tu catálogo"
            enterKeyHint="search"
            autoComplete="off"
          />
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
        </div>
      </div>
    )
  },
)

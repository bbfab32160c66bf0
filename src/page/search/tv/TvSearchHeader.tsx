import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { FocusTarget, type KeyPress } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { type AiStatus, type GeminiUse, restingTexts } from '../AiStatus'
import styles from './TvSearchHeader.module.css'
import type { TvSearchHeaderItem, TvSearchState } from './TvSearchState'

const isOk = ({ key }: KeyPress) => key === 'ok'

const switchLabels: Record<Exclude<GeminiUse, 'none'>, string> = {
  active: 'IA ON',
  resting: restingTexts.label,
  paused: 'IA OFF',
}

/** Microphone, query, input modes, and the switch for using the user's Gemini key. */
export const TvSearchHeader = observer(
  ({ search, aiStatus }: { search: TvSearchState; aiStatus: AiStatus }) => {
    const { query, inputMode } = search
    return (
      <div className={styles.header}>
        <Control search={search} item="mic" className={styles.microphone} label="Hablar">
          <Icon name="microphone" size={22} />
        </Control>
        <Control search={search} item="query" className={styles.query} label="Búsqueda">
          <Icon name="search" size={20} />
          <span data-empty={!query || undefined}>{query || 'Di o escribe tu búsqueda'}</span>
        </Control>
        {search.hasSomethingToClear && (
          <Control search={search} item="clear" className={styles.clear} label="Limpiar">
            <Icon name="close" size={20} />
          </Control>
        )}
        <div className={styles.modes}>
          <Control search={search} item="voiceTab" className={styles.mode} chosen={inputMode === 'voice'}>
            <Icon name="microphone" size={16} />
            Voz
          </Control>
          <Control
            search={search}
            item="keyboardTab"
            className={styles.mode}
            chosen={inputMode === 'keyboard'}
          >
            <Icon name="keyboard" size={16} />
            Teclado
          </Control>
        </div>
        {aiStatus.use !== 'none' && (
          <Control search={search} item="aiToggle" className={styles.ai} chosen={aiStatus.isExpansionEnabled}>
            <Icon name="assistant" size={14} />
            {switchLabels[aiStatus.use]}
          </Control>
        )}
      </div>
    )
  },
)

interface ControlProps {
  search: TvSearchState
  item: TvSearchHeaderItem
  className: string | undefined
  label?: string
  chosen?: boolean
  children: ReactNode
}

const Control = ({ search, item, className, label, chosen, children }: ControlProps) => (
  <FocusTarget
    node={search.headerNodes[item]}
    className={className}
    aria-label={label}
    data-chosen={chosen || undefined}
    selectKeys={isOk}
    onSelect={() => search.activateHeaderItem(item)}
    onKey={search.keysOfHeader(item)}
    onFocusChange={focused => focused && search.noteHeaderFocus(item)}
  >
    {children}
  </FocusTarget>
)

import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { type FocusNode, FocusScope, FocusTarget, type KeyPress } from '../focus'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import { ProgressRing } from '../states/ProgressRing'
import type { TvKeyboardPage } from './KeyboardCursor'
import { TvKeyboard } from './TvKeyboard'
import styles from './TvSearchInput.module.css'
import { submitKey, TvSearchInputState } from './TvSearchInputState'

interface Props {
  initialText: string
  openWithKeyboard: boolean
  /** Called with the trimmed text, never with an empty one. */
  onSubmit: (text: string) => void
  onClearFilter?: () => void
}

const pages: { page: Exclude<TvKeyboardPage, 'capitals'>; label: string; icon: IconName }[] = [
  { page: 'abc', label: 'ABC', icon: 'keyboard' },
  { page: 'num', label: '123', icon: 'digits' },
  { page: 'sym', label: '@#!', icon: 'symbols' },
]

// Only OK selects, not the space bar, which types a space.
const isOk = ({ key }: KeyPress) => key === 'ok'

/** Lets the user speak or type a search text on the TV. */
export const TvSearchInput = observer((props: Props) => {
  const [input] = useState(() => new TvSearchInputState(props))
  useEffect(() => {
    input.start()
    return () => input.stop()
  }, [input])
  const { nodes, mode, keyboard } = input
  const { onClearFilter } = props
  return (
    <FocusScope label="tv_search_input" onKey={input.typed} className={styles.input}>
      <div className={styles.tabs}>
        <Tab
          input={input}
          node={nodes.voice}
          label="VOZ"
          icon="microphone"
          chosen={mode === 'voice'}
          onSelect={() => input.setMode('voice')}
        />
        {pages.map(({ page, label, icon }) => (
          <Tab
            key={page}
            input={input}
            node={nodes[page]}
            label={label}
            icon={icon}
            chosen={mode === 'keyboard' && keyboard.page === page}
            onSelect={() => input.selectPage(page)}
          />
        ))}
      </div>
      <div className={styles.bar}>
        <FocusTarget
          node={nodes.microphone}
          className={styles.microphone}
          data-listening={input.isListening || undefined}
          aria-label="Hablar"
          selectKeys={isOk}
          onSelect={input.toggleListening}
          onKey={input.keysOfMicrophone}
        >
          <Icon name={input.isListening ? 'listening' : 'microphone'} size={22} />
        </FocusTarget>
        <Field input={input} />
      </div>
      {input.isAboutToSubmit && (
        <div className={styles.notice}>
          <ProgressRing size={14} />
          <span>{`Buscando «${input.query.trim()}»…  OK busca ya · ⌫ corrige`}</span>
        </div>
      )}
      {mode === 'keyboard' && (
        <FocusTarget
          node={nodes.keyboard}
          className={styles.keyboard}
          onKey={input.keysOfKeyboard}
          onFocusChange={input.setKeyboardFocused}
        >
          <TvKeyboard
            cursor={keyboard}
            focused={input.isKeyboardFocused}
            submitKey={submitKey}
            onSelect={input.press}
            className={styles.keys!}
          />
        </FocusTarget>
      )}
      {onClearFilter && (
        <FocusTarget
          node={nodes.clearFilter}
          className={styles.clearFilter}
          selectKeys={isOk}
          onSelect={onClearFilter}
        >
          Quitar filtro de búsqueda
        </FocusTarget>
      )}
    </FocusScope>
  )
})

interface TabProps {
  input: TvSearchInputState
  node: FocusNode
  label: string
  icon: IconName
  chosen: boolean
  onSelect: () => void
}

const Tab = ({ input, node, label, icon, chosen, onSelect }: TabProps) => (
  <FocusTarget
    node={node}
    className={styles.tab}
    data-chosen={chosen || undefined}
    selectKeys={isOk}
    onSelect={onSelect}
    onKey={input.keysOfTab}
  >
    <Icon name={icon} size={14} />
    {label}
  </FocusTarget>
)

const Field = observer(({ input }: { input: TvSearchInputState }) => {
  const { query, spoken, isListening, nodes } = input
  const text =
    (isListening && (spoken.words || 'Escuchando…')) ||
    query ||
    (spoken.phase === 'processing' ? 'Procesando…' : undefined)
  return (
    <FocusTarget
      node={nodes.field}
      className={styles.field}
      data-listening={isListening || undefined}
      selectKeys={isOk}
      onSelect={input.searchOrBegin}
      onKey={input.keysOfField}
    >
      <Icon name={isListening ? 'microphone' : 'search'} size={20} />
      <span className={styles.text} data-hint={!text || undefined}>
        {text ?? 'Di o escribe tu búsqueda'}
      </span>
      {query && !isListening && (
        <FocusTarget
          node={nodes.clear}
          className={styles.clear}
          aria-label="Borrar"
          selectKeys={isOk}
          onSelect={input.clear}
        >
          <Icon name="close" size={16} />
        </FocusTarget>
      )}
    </FocusTarget>
  )
})

import { observer } from 'mobx-react-lite'
import { LabeledDivider } from '../../ui/brand/LabeledDivider'
import { onKeys, TvFocusHighlight } from '../../ui/focus'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { Icon } from '../../ui/icons/Icon'
import { type Bilingual, texts } from '../../ui/legal/declarationTexts'
import { animateScrollTo, curves } from '../../ui/motion'
import { ProgressRing } from '../../ui/states/ProgressRing'
import type { DeclarationReading } from './DeclarationReading'
import type { LegalNodes } from './legalNodes'
import styles from './ResponsibleUseScreen.module.css'

interface Props {
  reading: DeclarationReading
  nodes: LegalNodes
  inLanguage: (text: Bilingual) => string
  onAccept: () => void
}

/** The checkbox, which can only be ticked after reading the text, and the accept button, which needs the tick. */
export const ConfirmationArea = observer(({ reading, nodes, inLanguage, onAccept }: Props) => {
  const { hasReadToEnd, isChecked, isSaving, canAccept } = reading
  // The up key moves the focus from the checkbox to the end of the text, where a button opens the full declaration.
  const backToText = () => {
    const text = nodes.scroll.element!
    nodes.fullText.focus()
    animateScrollTo(text, { top: text.scrollHeight }, { ms: 280, curve: curves.easeOutCubic })
  }
  return (
    <div className={styles.confirmation} data-waiting={!hasReadToEnd || undefined}>
      <LabeledDivider label="Confirma para continuar" />
      <TvFocusHighlight
        className={styles.confirm}
        borderRadius={10}
        intensity="soft"
        ensureVisibleOnFocus
        node={nodes.checkbox}
        onSelect={reading.toggleChecked}
        onKey={onKeys({ up: backToText, down: () => nodes.accept.focus() })}
      >
        <div className={styles.check} role="checkbox" aria-checked={isChecked}>
          <span className={styles.box}>{isChecked && <Icon name="done" size={14} />}</span>
          {inLanguage(texts.confirm)}
        </div>
      </TvFocusHighlight>
      <FormActionButton
        label={isSaving ? 'Guardando...' : inLanguage(texts.accept)}
        leading={isSaving ? <ProgressRing size={18} color="currentColor" /> : <Icon name="successOutline" />}
        onSelect={canAccept ? onAccept : undefined}
        node={nodes.accept}
        onKey={onKeys({ up: () => nodes.checkbox.focus() })}
      />
    </div>
  )
})

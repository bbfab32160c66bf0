/*
 * Shows the ways to enter a search: three buttons open the TV search dialog, two text fields stand
 * below them, one editable and one disabled, and the listening sheet appears in each of its
 * phases. The dialog's answer is shown in a snack bar, and the sheets' callbacks show their names.
 */
import { useState } from 'react'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { showTvSearchInputDialog } from '../../ui/keyboard/TvSearchInputDialog'
import { replaceSnackBar } from '../../ui/routes'
import { ListeningSheet } from '../../ui/voice/ListeningSheet'
import { TextFilterField } from '../../ui/voice/TextFilterField'
import styles from '../gallery.module.css'
import { told } from '../told'

const { onSubmit, onCancel, onFinish } = told('onSubmit', 'onCancel', 'onFinish')
/**
 * First listening without words, then searching with them. `status` doubles as the React key, so
 * it must differ between phases.
 */
const phases = [
  { listening: true, searching: false, words: '', status: 'Di qué te apetece ver' },
  {
    listening: false,
    searching: true,
    words: 'una comedia para esta noche',
    status: 'Buscando en tu catálogo',
  },
]

/**
 * The answer is shown as JSON so that its kind stays visible: the text faro appears in quotes, and
 * an empty string as a pair of quotes, distinct from null.
 */
const ask = async (text: string, openWithKeyboard = false) => {
  const answer = await showTvSearchInputDialog(text, 'Buscar canal', { openWithKeyboard })
  replaceSnackBar(`answer: ${JSON.stringify(answer)}`)
}

export const Voice = () => {
  // Backs the editable field only; the disabled one has a constant value.
  const [text, setText] = useState('')
  return (
    <div className={styles.column}>
      <FormActionButton label="Say a search" onSelect={() => ask('')} />
      <FormActionButton label="Type a search" onSelect={() => ask('', true)} />
      <FormActionButton label="Change a search" onSelect={() => ask('faro')} />
      <TextFilterField value={text} onChange={setText} onSubmit={onSubmit} enabled />
      <TextFilterField value="comedia" onChange={() => {}} onSubmit={() => {}} enabled={false} />
      {phases.map(phase => (
        <div key={phase.status} style={{ position: 'relative', height: 400 }}>
          <ListeningSheet {...phase} onCancel={onCancel} onFinish={onFinish} />
        </div>
      ))}
    </div>
  )
}

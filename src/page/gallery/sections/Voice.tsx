import { useState } from 'react'
import { ListeningSheet } from '../../search/voice/ListeningSheet'
import { TextFilterField } from '../../search/voice/TextFilterField'
import styles from '../gallery.module.css'
import { told } from '../told'

const { onSubmit, onCancel, onFinish } = told('onSubmit', 'onCancel', 'onFinish')
const phases = [
  { listening: true, searching: false, words: '', status: 'Di qué te apetece ver' },
  {
    listening: false,
    searching: true,
    words: 'una comedia para esta noche',
    status: 'Buscando en tu catálogo',
  },
]

export const Voice = () => {
  const [text, setText] = useState('')
  return (
    <div className={styles.column}>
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

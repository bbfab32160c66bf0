/*
 * Asks whether to hide the named title from the recently watched ones, and reports either answer
 * through `onAnswer`: false for cancelling, true for removing. It hides nothing and doesn't close
 * itself; the caller does both.
 */
import { FormActionButton } from '../../ui/forms/FormActionButton'
import styles from './ConfirmHideRecent.module.css'

interface Props {
  name: string
  onAnswer: (hides: boolean) => void
}

export const ConfirmHideRecent = ({ name, onAnswer }: Props) => (
  <div className={styles.question}>
    <h2 className={styles.title}>Quitar de Último visto</h2>
    <p className={styles.text}>¿Quieres ocultar "{name}" de esta sección?</p>
    <div className={styles.answers}>
      <FormActionButton variant="outlined" label="Cancelar" onSelect={() => onAnswer(false)} />
      <FormActionButton label="Quitar" onSelect={() => onAnswer(true)} />
    </div>
  </div>
)

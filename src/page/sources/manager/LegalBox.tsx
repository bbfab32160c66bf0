import { FocusTarget } from '../../ui/focus'
import { TextButton } from '../../ui/forms/TextButton'
import { Icon } from '../../ui/icons/Icon'
import styles from './LegalBox.module.css'
import { noticeText, noticeTitle, showFullCommitment } from './legalNotice'
import type { ManagerNodes } from './ManagerNodes'

interface Props {
  nodes: ManagerNodes
  onAccept: () => void
  disabled: boolean
}

/** Shown in the form until the user has taken responsibility for the source. */
export const LegalBox = ({ nodes: { places }, onAccept, disabled }: Props) => (
  <section className={styles.box}>
    <h3 className={styles.title}>
      <Icon name="infoOutline" size={16} />
      {noticeTitle}
    </h3>
    <p className={styles.text}>{noticeText}</p>
    <FocusTarget
      className={styles.accept}
      node={places.accept}
      role="checkbox"
      aria-checked={false}
      onSelect={onAccept}
      disabled={disabled}
    >
      <i className={styles.check} />
      Asumo la responsabilidad de esta fuente conforme al Compromiso aceptado al registrarme (v3).
    </FocusTarget>
    <TextButton
      label="Ver compromiso completo"
      onSelect={showFullCommitment}
      node={places.commitment}
      disabled={disabled}
    />
  </section>
)

/*
 * Lays out a back button beside a title and an optional subtitle. Leaving is up to `onBack`, and
 * `className` is added to the header's own class.
 */
import { HeaderIconButton } from '../../ui/frame'
import styles from './codes.module.css'

interface Props {
  title: string
  subtitle?: string
  onBack: () => void
  className?: string
}

/** Header of a page opened for a single task. */
export const BackHeader = ({ title, subtitle, onBack, className = '' }: Props) => (
  <header className={`${styles.header} ${className}`}>
    <HeaderIconButton icon="back" tooltip="Volver" onSelect={onBack} />
    <div>
      <h1>{title}</h1>
      {subtitle && <p>{subtitle}</p>}
    </div>
  </header>
)

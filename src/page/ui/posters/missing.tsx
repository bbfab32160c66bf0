import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import styles from './missing.module.css'

/** Replaces a missing picture: an icon for the type of item, with its name if nothing else shows it. */
export const MissingPicture = ({
  icon,
  size = 24,
  name,
}: {
  icon: IconName
  size?: number
  name?: string
}) => (
  <div className={styles.missing} data-named={name ? true : undefined}>
    <Icon name={icon} size={size} />
    {name && <span>{name}</span>}
  </div>
)

export const MissingLetter = ({ name }: { name: string }) => (
  <div className={styles.letter}>{[...name.trim()][0] ?? '?'}</div>
)

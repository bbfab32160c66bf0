import { useState } from 'react'
import { Icon } from '../ui/icons/Icon'
import styles from './FavoriteBadge.module.css'

/** Heart on a favourite channel. It beats once when the channel becomes a favourite. */
export const FavoriteBadge = ({ isFavorite }: { isFavorite: boolean }) => {
  const [last, setLast] = useState({ isFavorite, isNew: false })
  if (last.isFavorite !== isFavorite) setLast({ isFavorite, isNew: isFavorite })
  if (!isFavorite) return null
  return (
    <span className={styles.heart} data-new={last.isNew || undefined}>
      <Icon name="favorite" size={18} />
    </span>
  )
}

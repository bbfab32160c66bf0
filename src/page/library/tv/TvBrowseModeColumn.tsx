import { Icon } from '../../ui/icons/Icon'
import styles from './TvBrowseModeColumn.module.css'

const texts = {
  favorites: { icon: 'favorite', title: 'Mis favoritos', text: 'Tu lista de favoritos' },
  recents: { icon: 'recents', title: 'Continuar', text: 'Lo que has visto recientemente' },
} as const

/** Describes the mode. Shown instead of the groups for favourites and recently watched items, which have none. */
export const TvBrowseModeColumn = ({ mode }: { mode: keyof typeof texts }) => {
  const { icon, title, text } = texts[mode]
  return (
    <div className={styles.column}>
      <Icon name={icon} size={22} />
      <h2 className={styles.title}>{title}</h2>
      <p className={styles.text}>{text}</p>
    </div>
  )
}

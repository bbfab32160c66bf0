import styles from '../text.module.css'

interface Props {
  name: string
  className?: string
}

/**
 * The name of an item, on a single line. Some lists have an item for each episode: its number, such as "S01 E04", stays
 * visible, however long the series' name is.
 */
export const NameLine = ({ name, className = '' }: Props) => {
  const [, series = name, episode] = /^(.+?)\s+(S\d+\s*E\d+)$/i.exec(name) ?? []
  return (
    <div className={`${styles.line} ${className}`} data-line>
      <span>{series}</span>
      {episode}
    </div>
  )
}

import styles from '../text.module.css'

interface Props {
  name: string
  className?: string
}

/** One line. Plain lists have an item for each episode: however long the series' name, "S01 E04" stays. */
export const NameLine = ({ name, className = '' }: Props) => {
  const [, series = name, episode] = /^(.+?)\s+(S\d+\s*E\d+)$/i.exec(name) ?? []
  return (
    <div className={`${styles.line} ${className}`} data-line>
      <span>{series}</span>
      {episode}
    </div>
  )
}

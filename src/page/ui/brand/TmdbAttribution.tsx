import type { CSSProperties } from 'react'
import styles from './brand.module.css'
import logo from './images/tmdb imagen2.svg'

/** Credits the metadata service. Place it on screens that show its descriptions or pictures. */
export const TmdbAttribution = ({ padding = '0 20px' }: { padding?: CSSProperties['padding'] }) => (
  <p className={styles.attribution} style={{ padding }}>
    <img src={logo} alt="TMDB" height={13} />
    <span>Datos de películas y series proporcionados por TMDB.</span>
  </p>
)

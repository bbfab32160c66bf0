/*
 * Renders the gallery page: a header with the logo and wordmark, then one titled section for each
 * entry of a lookup table. An optional filter narrows the table to the named entries; the page's
 * entry code takes it from the query parameter `section`.
 */
import { AppLogo } from '../ui/brand/AppLogo'
import { BrandWordmark } from '../ui/brand/BrandWordmark'
import styles from './gallery.module.css'
import { Buttons } from './sections/Buttons'
import { Catalog } from './sections/Catalog'
import { Chips } from './sections/Chips'
import { Codes } from './sections/Codes'
import { Dialogs } from './sections/Dialogs'
import { Entry } from './sections/Entry'
import { Frame } from './sections/Frame'
import { Groups } from './sections/Groups'
import { Lists } from './sections/Lists'
import { Live } from './sections/Live'
import { Loading } from './sections/Loading'
import { Player } from './sections/Player'
import { Posters } from './sections/Posters'
import { Remote } from './sections/Remote'
import { Rows } from './sections/Rows'
import { Seasons } from './sections/Seasons'
import { States } from './sections/States'
import { Tiles } from './sections/Tiles'
import { Voice } from './sections/Voice'

/**
 * Each key serves as heading, as `data-section` value and as the name the filter compares, so
 * renaming a component here changes all three. The order of the keys is the order on the page.
 */
const sections = {
  Buttons,
  Tiles,
  Posters,
  Chips,
  Rows,
  Remote,
  Dialogs,
  Frame,
  Loading,
  States,
  Entry,
  Codes,
  Lists,
  Live,
  Player,
  Catalog,
  Groups,
  Seasons,
  Voice,
}

/**
 * Null or an empty `only` keeps all sections. `Buttons,Rows` shows those two, in table order. Case
 * matters and spaces are not trimmed, so `Buttons, Rows` shows Buttons alone.
 */
export const Blocks = ({ only }: { only: string | null }) => (
  <div className={styles.page}>
    <header className={styles.header}>
      <AppLogo size={46} />
      <BrandWordmark fontSize={26} letterSpacing={1.4} />
      <span>Ivory light shows where the remote is. The accent shows what is chosen.</span>
    </header>
    <div className={styles.sections}>
      {Object.entries(sections)
        .filter(([name]) => !only || only.split(',').includes(name))
        .map(([name, Section]) => (
          <section key={name} className={styles.section} data-section={name}>
            <h2>{name}</h2>
            <Section />
          </section>
        ))}
    </div>
  </div>
)

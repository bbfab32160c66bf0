/*
 * Shows the genre column beside a header and the titles of the chosen genre, and turns the
 * remote's keys into calls on one `GenreBrowser`. The screen creates that object once and hands it
 * to its parts, which keep no state of their own: keys and focus changes go into the browser, and
 * the observers redraw from what they read there. If the browser has no genres, a message with a
 * button to the search takes the place of the whole layout.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { Genre } from '../../../core/discovery/genres'
import { genreBrowserRegion } from '../../../core/discovery/locale'
import { TvSegmentSwitch } from '../../ui/buttons'
import { FocusScope, firstHandler, onKeys, useShellScope } from '../../ui/focus'
import { KeyHintBar } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { CrossFade } from '../../ui/motion'
import { StateMessage } from '../../ui/states/StateMessage'
import { useAppObjects } from '../../window/AppObjects'
import { deviceLocale } from '../../window/language'
import { openSection, useSectionVisits } from '../../window/SectionScope'
import { HomeLists } from '../HomeLists'
import { GenreBrowser } from './GenreBrowser'
import { GenreResults } from './GenreResults'
import { GenreRowTile } from './GenreRowTile'
import { genreIcon } from './genreIcon'
import styles from './TvGenreBrowserScreen.module.css'

const hints = [
  { keyLabel: '↑↓', label: 'Cambiar género' },
  { keyLabel: '→', label: 'Entrar' },
  { keyLabel: 'OK', label: 'Ver detalles' },
  { keyLabel: '←', label: 'Volver al menú' },
]

/**
 * "Descubrir" on the TV: the popular titles of each genre, with a mark on those the user has. Without a key for the
 * metadata service, it shows only titles from the user's list.
 */
export const TvGenreBrowserScreen = observer(() => {
  const app = useAppObjects()
  const shell = useShellScope()
  // Created in the state initialiser, so that renders after the first reuse the same browser
  // together with its focus nodes and loaded titles.
  const [browser] = useState(
    () =>
      new GenreBrowser({
        lists: new HomeLists(app),
        // A function rather than a value, so that the locale is read at each call and not fixed
        // when the browser is created. The device's locale stands in while the app has none.
        region: () => genreBrowserRegion(app.locale.locale ?? deviceLocale()),
        focusTopNavigation: () => shell?.focusTopNavigation(),
      }),
  )
  // What `follow` returns becomes the effect's cleanup, so following ends when the screen
  // unmounts.
  useEffect(() => browser.follow(), [browser])
  // Here and below, browser methods are passed on without their object, so they have to work
  // without a `this` from the caller.
  useSectionVisits({ onEntered: browser.focusKindTab })

  // Has to stay below the hooks: React needs the same hooks in each render, and `hasGenres` may
  // change between renders.
  if (!browser.hasGenres) return <NoGenres browser={browser} />
  return (
    <div className={styles.screen}>
      <GenreList browser={browser} />
      <div className={styles.main}>
        <Header browser={browser} />
        <GenreResults browser={browser} />
        {browser.areHintsShown && (
          <KeyHintBar hints={hints}>
            {browser.hasMetadata && (
              <>
                <Icon name="playCircle" size={14} color="var(--accent)" />
                disponible en tu catálogo
              </>
            )}
          </KeyHintBar>
        )}
      </div>
    </div>
  )
})

/**
 * Shown if no group of the active list matches a known genre, for example because the list has only channels, or if
 * there is no list.
 */
const NoGenres = ({ browser: { focusTopNavigation } }: { browser: GenreBrowser }) => (
  <FocusScope
    label="tv_ia_nothing"
    className={styles.nothing}
    onKey={onKeys({ up: focusTopNavigation, left: focusTopNavigation, back: focusTopNavigation })}
  >
    <StateMessage
      icon="discover"
      title="Tu lista no tiene géneros"
      action={{ label: 'Buscar', icon: 'search', onSelect: () => openSection('search') }}
    />
  </FocusScope>
)

/**
 * Rows are keyed by name because several genres share an id. The index links each row to its focus
 * node and its neighbours.
 */
const GenreList = observer(({ browser }: { browser: GenreBrowser }) => (
  <section className={styles.genres}>
    <h2 className={styles.heading}>
      <Icon name="discover" size={14} />
      GÉNEROS
    </h2>
    <FocusScope label="tv_ia_genre" className={styles.list}>
      {browser.genres.map((genre, row) => (
        <GenreRow key={genre.name} browser={browser} genre={genre} row={row} />
      ))}
    </FocusScope>
  </section>
))

interface RowProps {
  browser: GenreBrowser
  genre: Genre
  row: number
}

/**
 * `genre` must be the same object as in `browser.genres`, because the selected row is found by
 * identity.
 */
const GenreRow = observer(({ browser, genre, row }: RowProps) => {
  const { genres } = browser
  // With three genres, row 0 leads up to the kind tabs, row 1 leads to rows 0 and 2, and row 2 has
  // no `down` handler.
  const ways = onKeys(
    {
      up: row > 0 ? () => browser.focusRow(genres[row - 1]) : browser.focusKindTab,
      down: row < genres.length - 1 ? () => browser.focusRow(genres[row + 1]) : undefined,
      left: browser.focusTopNavigation,
      right: browser.enterResults,
    },
    { repeats: true },
  )
  // Back is bound in a handler of its own, without the `repeats` option that the arrows have. A
  // genre that hasn't been opened has no titles object, so its count becomes 0, which the tile
  // leaves out.
  return (
    <GenreRowTile
      name={genre.name}
      icon={genreIcon(genre.name)}
      selected={genre === browser.genre}
      count={browser.titlesOf(genre)?.items.length ?? 0}
      node={browser.rows.nodeAt(row)}
      onKey={firstHandler(ways, onKeys({ back: browser.focusKindTab }))}
      onSelect={browser.enterResults}
      onFocused={() => browser.onRowFocused(genre)}
    />
  )
})

const Header = observer(({ browser }: { browser: GenreBrowser }) => {
  const { genre, kind, shelf, focusRow } = browser
  // Without a shelf, `items` is empty and the count line stays blank, so undefined page numbers
  // don't appear. With 40 titles after two of three pages, it reads "40 títulos · pág. 2/3".
  const { items = [], pagesLoaded, pageCount } = shelf?.titles ?? {}
  return (
    <header className={styles.header}>
      <CrossFade id={genre.name} className={styles.genre}>
        <div className={styles.sign}>
          <Icon name={genreIcon(genre.name)} size={20} />
        </div>
        <h1 className={styles.name}>{genre.name}</h1>
      </CrossFade>
      <p className={styles.count}>
        {items.length > 0 && `${items.length} títulos · pág. ${pagesLoaded}/${pageCount}`}
      </p>
      <TvSegmentSwitch
        segments={[
          { label: 'Películas', icon: 'movie' },
          { label: 'Series', icon: 'series' },
        ]}
        selectedIndex={kind === 'movie' ? 0 : 1}
        segmentNodes={browser.kindTabs}
        onSelect={index => browser.showKind(index === 0 ? 'movie' : 'series')}
        onLeaveUp={browser.focusTopNavigation}
        onLeaveDown={() => focusRow()}
        onLeaveLeft={() => focusRow()}
      />
    </header>
  )
})

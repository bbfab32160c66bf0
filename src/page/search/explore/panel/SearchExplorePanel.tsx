/*
 * Puts a bar with the search field, the microphone and the mode switches above a body that depends
 * on `explore.panelMode`. The components keep no state of their own: input goes to `explore`, and
 * as observers they draw again when it changes. Text and voice searches both end up as
 * `explore.result`, which decides between results and suggestions.
 */
import { observer } from 'mobx-react-lite'
import { FocusTarget, onKeys } from '../../../ui/focus'
import { SearchField } from '../../../ui/forms/SearchField'
import { Icon } from '../../../ui/icons/Icon'
import type { ExploreState } from '../ExploreState'
import { PanelGenres } from './PanelGenres'
import { PanelResults } from './PanelResults'
import { PanelSuggestions } from './PanelSuggestions'
import styles from './SearchExplorePanel.module.css'

/** Maximum number of results of each kind. */
const limit = 150

/** Shows either the search or the genres, for tablets in landscape. */
export const SearchExplorePanel = observer(({ explore }: { explore: ExploreState }) => (
  <div className={styles.panel}>
    <div className={styles.bar}>
      <SearchPill explore={explore} />
      {explore.genres.length > 0 && (
        <FocusTarget
          label="explore_genres"
          className={styles.switch}
          aria-pressed={explore.panelMode === 'descubrir'}
          onSelect={explore.showGenres}
        >
          <Icon name="explore" size={16} />
          Descubrir
        </FocusTarget>
      )}
    </div>
    {explore.panelMode === 'descubrir' ? <PanelGenres explore={explore} /> : <SearchBody explore={explore} />}
  </div>
))

/**
 * Earlier results stay in sight during a new search until `isWaitingShown` becomes true. From then
 * on the suggestions take their place, and these draw the progress ring.
 */
const SearchBody = observer(({ explore }: { explore: ExploreState }) =>
  explore.result && !explore.isWaitingShown ? (
    <PanelResults explore={explore} result={explore.result} />
  ) : (
    <PanelSuggestions explore={explore} />
  ),
)

/**
 * Methods of `explore` are passed on here without their object, as in `showSearch` or
 * `explore.setText`, so they have to work when called detached from it.
 */
const SearchPill = observer(({ explore }: { explore: ExploreState }) => {
  const { panelMode, text, query, showSearch, searchField } = explore
  // Shared by the OK key in the field and the search button.
  const submit = () => {
    // Gives up the focus of the field only if the text was accepted. Otherwise the user can go on
    // typing.
    if (explore.submitText(limit)) searchField.element?.blur()
  }
  const isSearch = panelMode === 'buscar'
  // The switch looks like a button that searches for the text, so it does that, too.
  const select = () => {
    // Comes first, so that the search mode is chosen even when no new search is needed.
    showSearch()
    // Compares the trimmed text: with the query "cine", typing "cine " starts nothing. While a
    // search is running, the button does not start another one.
    if (text.trim() !== query && !explore.isSearching) submit()
  }
  // The handler sits on the whole pill, so touching the field or the microphone leaves the genres
  // as well. `undefined` drops the data attribute, whereas `false` would be written out as text
  // and still match a selector for its presence.
  return (
    <div className={styles.pill} data-chosen={isSearch || undefined} onPointerUp={showSearch}>
      <FocusTarget
        label="explore_search_mode"
        className={styles.switch}
        aria-pressed={isSearch}
        onSelect={select}
      >
        <Icon name="search" size={16} />
        Buscar
      </FocusTarget>
      <i className={styles.line} />
      <SearchField
        isPlain
        node={searchField}
        className={styles.text}
        value={text}
        onChange={explore.setText}
        onKey={onKeys({ ok: submit })}
        placeholder="Canal, película, serie…"
        label="Búsqueda por texto en tu catálogo"
        onClear={explore.clearSearch}
        canClear={text !== '' || query !== ''}
      >
        <Microphone explore={explore} isChosen={isSearch} />
      </SearchField>
    </div>
  )
})

/**
 * Uses the same limit as a typed search, so both ways of asking give up to as many results.
 */
const Microphone = ({ explore, isChosen }: { explore: ExploreState; isChosen: boolean }) => (
  <FocusTarget
    label="explore_microphone"
    className={styles.microphone}
    data-chosen={isChosen || undefined}
    aria-label="Buscar por voz"
    onSelect={() => void explore.startVoice(limit)}
  >
    <Icon name="microphone" size={18} />
  </FocusTarget>
)

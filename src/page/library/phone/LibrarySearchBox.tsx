/*
 * Search box whose chips, text field and microphone all act on the same `CatalogScreenState`; it
 * holds no query of its own. Typed or spoken words go to `runLibrarySearch`, and in phrase mode
 * the search by meaning starts only on OK, after speech or when its chip is selected. The status
 * line reads the results back from the same state through `countText`. Leaving the section or
 * unmounting ends voice input.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { showAiKeySetupSheet } from '../../search/showAiKeySetupSheet'
import { FocusTarget, onKeys } from '../../ui/focus'
import { SearchField } from '../../ui/forms/SearchField'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { VoiceInput } from '../../ui/voice/VoiceInput'
import { useAppObjects } from '../../window/AppObjects'
import { useSectionVisits } from '../../window/SectionScope'
import type { CatalogScreenState } from './CatalogScreenState'
import styles from './LibrarySearchBox.module.css'

/**
 * Tablets in landscape: search box for films or series. Searches all of them or only the favourites by name, or
 * searches by meaning. The list next to it shows the results.
 */
export const LibrarySearchBox = observer(({ screen }: { screen: CatalogScreenState }) => {
  const app = useAppObjects()
  const { catalog, imports } = app
  const { librarySearchScope: scope, libraryQuery, phrases } = screen
  // Created once per mounted box. The callback reads `phrases.isOn` when words arrive, so
  // switching the mode while speaking takes effect.
  const [voice] = useState(
    () =>
      new VoiceInput(words => {
        // Blank recognition results are dropped, so silence doesn't erase the current query.
        if (!words.trim()) return
        // Has to come before `searchByPhrase`, which takes no arguments and so depends on the
        // words already being in the screen's state.
        screen.runLibrarySearch(words)
        if (phrases.isOn) screen.searchByPhrase()
      }),
  )
  useSectionVisits({ onHidden: voice.leave })
  // Does nothing on mount; the returned function runs on unmount or when `screen` changes. Voice
  // input is left first, then the screen is told to move the search on.
  useEffect(
    () => () => {
      voice.leave()
      screen.moveLibrarySearch()
    },
    [screen, voice],
  )
  // Covers imports in general, an import of this section and a catalogue sync. A running phrase
  // search takes precedence over this in the status text.
  const isLoading = imports.isImporting || screen.section.isImporting || catalog.isSyncing
  return (
    <div className={styles.box}>
      <div className={styles.heading}>
        <Icon name="search" size={13} />
        BUSCAR EN TU BIBLIOTECA
      </div>
      <div className={styles.scopes}>
        <LibraryFilterChip
          label="Todos"
          icon="allGroups"
          active={scope === 'all' && !phrases.isOn}
          onSelect={() => screen.setLibrarySearchScope('all')}
        />
        <LibraryFilterChip
          label="Favoritos"
          icon="starred"
          active={scope === 'favorites' && !phrases.isOn}
          onSelect={() => screen.setLibrarySearchScope('favorites')}
        />
        <LibraryFilterChip
          label="IA"
          icon="assistant"
          isAi
          active={phrases.isOn}
          onSelect={() =>
            app.aiStatus.hasValidKey ? screen.searchByPhrase() : void showAiKeySetupSheet(app)
          }
        />
      </div>
      <div className={styles.state} data-loading={isLoading || phrases.isSearching || undefined}>
        {phrases.isSearching
          ? 'Buscando con IA…'
          : isLoading
            ? 'Cargando biblioteca…'
            : countText(screen, catalog.overview.of(screen.kind).count)}
      </div>
      <div className={styles.search}>
        <FocusTarget
          label="library_voice"
          className={styles.voice}
          aria-label={voice.isListening ? 'Detener búsqueda por voz' : 'Búsqueda por voz'}
          aria-pressed={voice.isListening}
          onSelect={() => void voice.toggle()}
        >
          <Icon name={voice.isListening ? 'listening' : 'microphone'} size={18} />
        </FocusTarget>
        <SearchField
          isPlain
          className={styles.field}
          value={libraryQuery}
          onChange={screen.runLibrarySearch}
          onKey={onKeys({ ok: phrases.isOn ? screen.searchByPhrase : undefined })}
          placeholder={
            phrases.isOn
              ? 'Buscar con IA'
              : scope === 'favorites'
                ? 'Buscar en favoritos'
                : 'Buscar en biblioteca'
          }
          onClear={() => screen.runLibrarySearch('')}
        />
      </div>
    </div>
  )
})

/** Text with the number of results or, without a search, of all titles. */
export function countText(
  { kind, libraryQuery, section, phrases }: CatalogScreenState,
  total: number,
): string {
  // Any kind other than series gets the words for films.
  const [one, many] = kind === 'series' ? ['serie', 'series'] : ['película', 'películas']
  // A query of only spaces counts as no search. In phrase mode the section is ignored, because its
  // contents aren't results for the phrase.
  const foundByName = libraryQuery.trim() && !phrases.isOn ? section : undefined
  // Stays undefined in phrase mode until there are results, so the total is shown while the user
  // is still typing the phrase.
  const found = phrases.items ? phrases : foundByName
  // A full phrase search of 120 films reads "Las primeras 120 películas", since the real number
  // isn't known.
  if (found?.hasMore) return `Las primeras ${found.items?.length} ${many}`
  // An empty result stays 0, because `??` falls back to the total only when there is no list.
  const count = found?.items?.length ?? total
  // Gives "1 película", "0 películas" or, with Spanish grouping, "12.345 películas".
  return `${count.toLocaleString('es')} ${count === 1 ? one : many}`
}

interface ChipProps {
  /**
   * Left undefined for ordinary chips, which then have no `data-ai` attribute for the styles to
   * match.
   */
  isAi?: boolean
  label: string
  icon: IconName
  active: boolean
  onSelect: () => void
}

const LibraryFilterChip = ({ label, icon, active, isAi, onSelect }: ChipProps) => (
  <FocusTarget label={label} className={styles.chip} data-ai={isAi} aria-pressed={active} onSelect={onSelect}>
    <Icon name={icon} size={11} />
    {label}
  </FocusTarget>
)

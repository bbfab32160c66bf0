/*
 * Stacks the microphone card, status line, text field, genre picker and results in one page, all
 * driven by the same ExploreState. Voice and text searches both pass it the limit, and the page
 * then follows its mode, result and waiting flag to decide which parts to show. When a new result
 * arrives, the page scrolls down to it.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { TmdbAttribution } from '../../../ui/brand/TmdbAttribution'
import { animateScrollTo, curves } from '../../../ui/motion'
import { TextFilterField } from '../../../ui/voice/TextFilterField'
import type { ExploreState } from '../ExploreState'
import { GeminiStatusChip } from '../GeminiStatusChip'
import styles from './ExploreColumn.module.css'
import { ExploreResultsView } from './ExploreResultsView'
import { GenrePicker } from './GenrePicker'
import { MediaKindToggle } from './MediaKindToggle'
import { ExploreStatusLine, VoiceSearchCard } from './VoiceSearchCard'

/** Maximum number of results of each kind. */
const limit = 50

/** Search, genres and results in one column, for phones, and for tablets in portrait. */
export const ExploreColumn = observer(({ explore }: { explore: ExploreState }) => {
  const search = () => {
    // The field gives up focus only if submitText returns a truthy value; otherwise the user can
    // go on typing.
    if (explore.submitText(limit)) explore.searchField.element?.blur()
  }
  const page = useRef<HTMLDivElement>(null)
  const results = useRef<HTMLDivElement>(null)
  const { result } = explore
  // Without genres, the picker and the kind toggle are left out, and in genre mode the results
  // view appears only while waiting is shown.
  const hasGenres = explore.genres.length > 0
  // Keeps the result that was there at mount, so coming back to an old result doesn't scroll the
  // page. Only a different result object does.
  const [resultBefore] = useState(result)
  useEffect(() => {
    if (!result || result === resultBefore) return
    const { offsetTop, parentElement: column } = results.current!
    // Both offsets must count from the same offset parent, so giving the column a CSS position
    // would break the subtraction. With offsets of 700 and 60, the page scrolls to 640.
    const top = offsetTop - column!.offsetTop
    animateScrollTo(page.current!, { top }, { ms: 400, curve: curves.easeOutCubic })
  }, [result, resultBefore])
  return (
    <div ref={page} className={styles.page}>
      <div className={styles.column}>
        <div className={styles.request}>
          <VoiceSearchCard explore={explore} onSelect={() => void explore.startVoice(limit)} />
          <ExploreStatusLine explore={explore} />
          <TextFilterField
            node={explore.searchField}
            value={explore.text}
            onChange={explore.setText}
            onSubmit={search}
            enabled={!explore.isListening && !explore.isSearching}
          />
        </div>
        {hasGenres && (
          <GenrePicker
            offered={explore.genres}
            currentGenre={explore.genre}
            onGenreSelected={explore.selectGenre}
          />
        )}
        <GeminiStatusChip />
        <hr className={styles.divider} />
        {hasGenres && explore.mode === 'genre' && !explore.isWaitingShown && (
          <MediaKindToggle kind={explore.kind} onKindChanged={explore.selectKind} />
        )}
        <div ref={results}>
          {(hasGenres || explore.mode === 'voice' || explore.isWaitingShown) && (
            <ExploreResultsView explore={explore} />
          )}
        </div>
        {explore.hasMetadata && <TmdbAttribution />}
      </div>
    </div>
  )
})

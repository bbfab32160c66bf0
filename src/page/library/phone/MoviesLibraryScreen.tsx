/*
 * Sets up the library screen for films and supplies the two views of a chosen film: the sliding
 * panel and the pair of elements beside the list. Both load metadata for the film and start
 * playback through `startPlayback`. Only the view beside the list uses the watch history, for its
 * resume button and progress line.
 */
import { observer } from 'mobx-react-lite'
import { formatPlaybackTime } from '../../../core/time/playbackTime'
import { filmResumeSeconds } from '../../../core/watching/resume'
import { useTitleMetadata } from '../../details/useTitleMetadata'
import { startPlayback } from '../../player/startPlayback'
import { useAppObjects } from '../../window/AppObjects'
import { ChosenTitle, ChosenTitleButton, ChosenTitleLink } from './ChosenTitle'
import { type LibraryPartProps, LibraryScreen } from './LibraryScreen'
import { MovieSynopsis } from './MovieSynopsis'

export const MoviesLibraryScreen = () => (
  <LibraryScreen
    kind="movies"
    panel={parts => <MoviePanel {...parts} />}
    besideList={parts => <MovieBesideList {...parts} />}
    hints={{
      title: 'Selecciona una película',
      below: 'Selecciona una película para ver la sinopsis',
    }}
  />
)

/**
 * Starts playback without a `from` option, so how to begin is left to the default of
 * `startPlayback`.
 */
const MoviePanel = observer(({ item, choice }: LibraryPartProps) => {
  const app = useAppObjects()
  const metadata = useTitleMetadata({ item })
  return (
    <ChosenTitle
      item={item}
      metadata={metadata}
      nameLines={4}
      synopsisLines={6}
      onClose={choice.close}
      actions={
        <>
          <ChosenTitleButton
            label="VER AHORA"
            icon="play"
            onSelect={() => void startPlayback(app, { type: 'movie', film: item })}
          />
          <ChosenTitleButton
            outlined
            label="MÁS DETALLES"
            icon="info"
            onSelect={() => choice.openDetails(item)}
          />
        </>
      }
    />
  )
})

const MovieBesideList = observer(({ item, screen, choice }: LibraryPartProps) => {
  const app = useAppObjects()
  // Loaded once here and passed to both elements. `ChosenTitle` gets no synopsis lines because
  // `MovieSynopsis` shows that text below it.
  const metadata = useTitleMetadata({ item })
  const records = screen.recents.recordsOf(item)
  // On the tab of recently watched films, the button resumes directly; elsewhere it asks whether to resume.
  const resumeSeconds = screen.tab === 'recents' ? filmResumeSeconds(records) : undefined
  // With 754 seconds to resume on the recents tab, playback starts there and the label names the
  // time. On other tabs the value is undefined, so `from` is 'ask' and the label stays "VER
  // AHORA". A value of 0 would start at 0 without asking.
  const play = () => void startPlayback(app, { type: 'movie', film: item }, { from: resumeSeconds ?? 'ask' })
  return (
    <>
      <ChosenTitle
        item={item}
        metadata={metadata}
        nameLines={4}
        synopsisLines={0}
        onClose={choice.close}
        actions={
          <>
            <ChosenTitleButton
              label={resumeSeconds ? `Reanudar ${formatPlaybackTime(resumeSeconds)}` : 'VER AHORA'}
              icon="play"
              onSelect={play}
            />
            <ChosenTitleLink label="Ver ficha completa" onSelect={() => choice.openDetails(item)} />
          </>
        }
      />
      <MovieSynopsis item={item} metadata={metadata} records={records} />
    </>
  )
})

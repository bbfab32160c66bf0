import { observer } from 'mobx-react-lite'
import type { StreamItem } from '../../../core/catalogue'
import { formatPlaybackTime } from '../../../core/time/playbackTime'
import { filmResumeSeconds } from '../../../core/watching/resume'
import { useTitleMetadata } from '../../details/useTitleMetadata'
import { startPlayback } from '../../player/startPlayback'
import { useAppObjects } from '../../window/AppObjects'
import { ChosenTitle, ChosenTitleButton, ChosenTitleLink } from './ChosenTitle'
import type { LibraryChoice } from './LibraryChoice'
import { type LibraryPartProps, LibraryScreen } from './LibraryScreen'
import { MovieSynopsis } from './MovieSynopsis'

/** The films on phones and tablets. */
export const MoviesLibraryScreen = () => (
  <LibraryScreen
    kind="movies"
    panel={(item, choice) => <MoviePanel item={item} choice={choice} />}
    besideList={parts => <MovieBesideList {...parts} />}
  />
)

const hint = { title: 'Selecciona una película' }

const MoviePanel = observer(({ item, choice }: { item: StreamItem; choice: LibraryChoice }) => {
  const app = useAppObjects()
  const metadata = useTitleMetadata({ item })
  return (
    <ChosenTitle
      item={item}
      metadata={metadata}
      icon="movie"
      hint={hint}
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

const MovieBesideList = observer(({ screen, choice }: LibraryPartProps) => {
  const app = useAppObjects()
  const { item } = choice
  const metadata = useTitleMetadata(item && { item })
  const records = item ? screen.recents.recordsOf(item) : []
  // Among the recently watched the button goes on by itself; elsewhere it asks.
  const resumeSeconds = screen.tab === 'recents' ? filmResumeSeconds(records) : undefined
  const play = (film: StreamItem) =>
    void startPlayback(app, { type: 'movie', film }, { from: resumeSeconds ?? 'ask' })
  return (
    <>
      <ChosenTitle
        item={item}
        metadata={metadata}
        icon="movie"
        hint={hint}
        synopsisLines={0}
        onClose={choice.close}
        actions={
          item && (
            <>
              <ChosenTitleButton
                label={resumeSeconds ? `Reanudar ${formatPlaybackTime(resumeSeconds)}` : 'VER AHORA'}
                icon="play"
                onSelect={() => play(item)}
              />
              <ChosenTitleLink label="Ver ficha completa" onSelect={() => choice.openDetails(item)} />
            </>
          )
        }
      />
      <MovieSynopsis item={item} metadata={metadata} records={records} />
    </>
  )
})

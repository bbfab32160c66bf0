import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { resumeSecondsLabel } from '../../../core/time/playbackTime'
import { seasonCountText } from '../../../core/titles/seasons'
import { openTrailerDialog } from '../../details/openTrailerDialog'
import { SeriesSeasons } from '../../details/SeriesSeasons'
import type { TitleMetadata } from '../../details/TitleMetadata'
import { useTitleMetadata } from '../../details/useTitleMetadata'
import { useAppObjects } from '../../window/AppObjects'
import { ChosenTitle, ChosenTitleButton, ChosenTitleLink } from './ChosenTitle'
import { type LibraryPartProps, LibraryScreen } from './LibraryScreen'
import { SeasonsPanel } from './SeasonsPanel'

export const SeriesLibraryScreen = () => (
  <LibraryScreen
    kind="series"
    panel={parts => <SeriesSynopsisPanel {...parts} />}
    besideList={parts => <SeriesBesideList {...parts} />}
    hints={{
      title: 'Selecciona una serie',
      text: 'Toca un póster para ver su información',
      below: 'Selecciona una serie para ver temporadas y episodios',
    }}
  />
)

const SeriesSynopsisPanel = observer(({ item, choice }: LibraryPartProps) => {
  const metadata = useTitleMetadata({ item })
  return (
    <ChosenTitle
      item={item}
      metadata={metadata}
      synopsisLines={3}
      counts={<Counts metadata={metadata} />}
      onClose={choice.close}
      actions={
        <>
          <ChosenTitleButton label="VER TEMPORADAS" icon="rows" onSelect={() => choice.openDetails(item)} />
          <TrailerButton metadata={metadata} />
        </>
      }
    />
  )
})

const SeriesBesideList = observer(({ item, choice }: LibraryPartProps) => {
  const app = useAppObjects()
  const metadata = useTitleMetadata({ item })
  const [seasons] = useState(
    () => new SeriesSeasons(app, item, { restMs: 320, formatPosition: resumeSecondsLabel }),
  )
  useEffect(() => seasons.follow(), [seasons])
  const { whereLeft } = seasons
  return (
    <>
      <ChosenTitle
        item={item}
        metadata={metadata}
        synopsisLines={2}
        plot={seasons.info?.plot}
        counts={<Counts metadata={metadata} />}
        onClose={choice.close}
        actions={
          <>
            {whereLeft !== undefined ? (
              <ChosenTitleButton
                label={`Reanudar ${whereLeft}`.trim()}
                icon="play"
                onSelect={() => void seasons.goOn()}
              />
            ) : (
              <ChosenTitleButton
                label="VER AHORA"
                icon="play"
                onSelect={seasons.canPlay ? () => void seasons.play() : undefined}
              />
            )}
            <TrailerButton metadata={metadata} iconOnly />
            <ChosenTitleLink label="Ver ficha completa" onSelect={() => choice.openDetails(item)} />
          </>
        }
      />
      <SeasonsPanel seasons={seasons} metadata={metadata} />
    </>
  )
})

const Counts = observer(({ metadata }: { metadata: TitleMetadata }) => {
  const { seasonCount, episodeCount } = metadata
  return (
    <>
      {seasonCount !== undefined && <div>{seasonCountText(seasonCount)}</div>}
      {episodeCount !== undefined && <div>{episodeCount} episodios</div>}
    </>
  )
})

interface TrailerProps {
  metadata: TitleMetadata
  iconOnly?: boolean
}

const TrailerButton = observer(({ metadata: { trailerKey }, iconOnly }: TrailerProps) => {
  const app = useAppObjects()
  if (!trailerKey) return null
  return (
    <ChosenTitleButton
      outlined
      iconOnly={iconOnly}
      label="TRÁILER"
      icon="trailer"
      onSelect={() => void openTrailerDialog(app, trailerKey)}
    />
  )
})

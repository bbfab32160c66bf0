/*
 * Builds the objects behind a series page and passes them to `TitlePage`, which draws it. The
 * metadata also feeds the related titles. Effects follow the related titles and the seasons from
 * mounting until unmounting, and `goOn` resumes the series once, after following has begun.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'
import { RelatedTitles } from './RelatedTitles'
import { SeriesSeasons } from './SeriesSeasons'
import { TitlePage } from './TitlePage'
import type { TitlePageProps } from './titlePages'
import { useTitleMetadata } from './useTitleMetadata'

/** A series from the user's lists, on phones and tablets. */
export const TitleDetailsScreen = observer(({ item, tmdbId, goOn, close }: TitlePageProps) => {
  const app = useAppObjects()
  const metadata = useTitleMetadata({ item, tmdbId }, { related: 'orSameGenre' })
  // The initializer runs only on the first render, so both objects keep that render's `item` and
  // `metadata`. Showing another title needs a new mount.
  const [{ related, seasons }] = useState(() => ({
    related: new RelatedTitles(app, item, metadata),
    seasons: new SeriesSeasons(app, item, { refreshes: true }),
  }))
  useEffect(() => related.follow(), [related])
  // biome-ignore lint/correctness/useExhaustiveDependencies: resumes automatically only once
  useEffect(() => {
    const stop = seasons.follow()
    if (goOn) void seasons.goOn()
    return stop
  }, [seasons])
  return (
    <TitlePage
      item={item}
      metadata={metadata}
      related={related}
      seasons={seasons}
      onPlay={seasons.canPlay ? () => void seasons.play() : undefined}
      noSynopsis="Sinopsis no disponible. Conecta una lista Xtream para cargar datos de la API."
      close={close}
    />
  )
})

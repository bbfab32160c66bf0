import { useEffect, useState } from 'react'
import { startPlayback } from '../player/startPlayback'
import { useAppObjects } from '../window/AppObjects'
import { RelatedTitles } from './RelatedTitles'
import { TitlePage } from './TitlePage'
import type { TitlePageProps } from './titlePages'
import { useTitleMetadata } from './useTitleMetadata'

/** A film from the user's lists, on phones and tablets. */
export const MovieDetailsScreen = ({ item, tmdbId, goOn, close }: TitlePageProps) => {
  const app = useAppObjects()
  const metadata = useTitleMetadata({ item, tmdbId }, { related: 'orSameGenre' })
  const [related] = useState(() => new RelatedTitles(app, item, metadata))
  useEffect(() => related.follow(), [related])
  const play = () => void startPlayback(app, { type: 'movie', film: item })
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the page has appeared
  useEffect(() => {
    if (!goOn) return
    const frame = requestAnimationFrame(play)
    return () => cancelAnimationFrame(frame)
  }, [])
  return (
    <TitlePage
      item={item}
      metadata={metadata}
      related={related}
      onPlay={play}
      noSynopsis="Sinopsis no disponible para este título en la base de datos."
      close={close}
    />
  )
}

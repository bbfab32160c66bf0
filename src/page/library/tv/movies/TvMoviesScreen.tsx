import { useState } from 'react'
import { TvMovieTile } from '../../../ui/tiles/TvPosterTile'
import { useAppObjects } from '../../../window/AppObjects'
import { TvLibraryScreen, useTvLibrary } from '../TvLibraryScreen'
import { movieWays } from './movieWays'
import { TvMovieInfoPanel } from './TvMovieInfoPanel'

const hints = {
  grid: [{ label: 'Ver info', keyLabel: 'OK' }],
  preview: [
    { label: 'Volver', keyLabel: '←' },
    { label: 'Ver película', keyLabel: 'OK' },
    { label: 'Salir', keyLabel: 'Back' },
  ],
}

export const TvMoviesScreen = () => {
  const app = useAppObjects()
  const library = useTvLibrary('movies')
  const [ways] = useState(() => movieWays(app, library))
  return (
    <TvLibraryScreen
      library={library}
      Tile={TvMovieTile}
      aspectRatio={2 / 3}
      onSelect={ways.select}
      onMenu={ways.openActions}
      hints={hints}
    >
      <TvMovieInfoPanel library={library} onPlay={ways.play} onDetails={ways.openDetails} />
    </TvLibraryScreen>
  )
}

import { useState } from 'react'
import { TvMovieTile } from '../../../ui/tiles/TvPosterTile'
import { useAppObjects } from '../../../window/AppObjects'
import { TvLibraryScreen, useTvLibrary } from '../TvLibraryScreen'
import { movieActions } from './movieActions'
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
  const [actions] = useState(() => movieActions(app, library))
  return (
    <TvLibraryScreen
      library={library}
      Tile={TvMovieTile}
      aspectRatio={2 / 3}
      onSelect={actions.select}
      onMenu={actions.openActions}
      hints={hints}
    >
      <TvMovieInfoPanel library={library} onPlay={actions.play} onDetails={actions.openDetails} />
    </TvLibraryScreen>
  )
}

import { useState } from 'react'
import { TvMovieTile } from '../../../ui/tiles/TvPosterTile'
import { useAppObjects } from '../../../window/AppObjects'
import { TvCatalogueScreen, useTvCatalogue } from '../TvCatalogueScreen'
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

/** The films on the TV. */
export const TvMoviesScreen = () => {
  const app = useAppObjects()
  const catalogue = useTvCatalogue('movies')
  const [ways] = useState(() => movieWays(app, catalogue))
  return (
    <TvCatalogueScreen
      catalogue={catalogue}
      Tile={TvMovieTile}
      aspectRatio={2 / 3}
      onSelect={ways.select}
      onMenu={ways.openActions}
      hints={hints}
    >
      <TvMovieInfoPanel catalogue={catalogue} onPlay={ways.play} onDetails={ways.openDetails} />
    </TvCatalogueScreen>
  )
}

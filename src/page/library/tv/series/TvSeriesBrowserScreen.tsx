import { useEffect, useState } from 'react'
import { TvSeriesTile } from '../../../ui/tiles/TvPosterTile'
import { useAppObjects } from '../../../window/AppObjects'
import { useSectionVisits } from '../../../window/SectionScope'
import { TvLibraryScreen, useTvLibrary } from '../TvLibraryScreen'
import { SeriesPreview } from './SeriesPreview'
import { SeriesPreviewPanel } from './SeriesPreviewPanel'
import { seriesActions } from './seriesActions'

const hints = {
  grid: [{ label: 'Continuar/Abrir', keyLabel: 'OK' }],
  preview: [
    { label: 'Volver', keyLabel: '←' },
    { label: 'Temporadas', keyLabel: '↓' },
    { label: 'Detalles', keyLabel: 'OK' },
  ],
  seasons: [
    { label: 'Cambiar temporada', keyLabel: '←→' },
    { label: 'Episodios', keyLabel: '↓' },
    { label: 'Volver', keyLabel: '↑' },
  ],
  episodes: [
    { label: 'Episodio', keyLabel: '↑↓' },
    { label: 'Reproducir', keyLabel: 'OK' },
    { label: 'Temporadas', keyLabel: '←' },
  ],
}

export const TvSeriesBrowserScreen = () => {
  const app = useAppObjects()
  const library = useTvLibrary('series')
  const { screen } = library
  const [preview] = useState(() => new SeriesPreview(app, screen))
  const [actions] = useState(() => seriesActions(app, library, preview))
  useEffect(() => preview.follow(), [preview])
  useSectionVisits({ onHidden: preview.leave })
  return (
    <TvLibraryScreen
      library={library}
      Tile={TvSeriesTile}
      aspectRatio={2 / 3}
      onSelect={actions.select}
      onMenu={actions.openActions}
      hints={hints}
    >
      <SeriesPreviewPanel
        library={library}
        preview={preview}
        onPlay={actions.play}
        onDetails={actions.openDetails}
      />
    </TvLibraryScreen>
  )
}

import { observer } from 'mobx-react-lite'
import { useCallback } from 'react'
import type { StreamItem } from '../../core/catalog'
import { TvLibraryScreen, useTvLibrary } from '../library/tv/TvLibraryScreen'
import { TvChannelTile } from '../ui/tiles/TvChannelTile'
import { useCatalog } from '../window/AppObjects'
import { openChannelActions } from './openChannelActions'
import { TvLiveSidePanel } from './TvLiveSidePanel'
import { useTvLivePreview } from './useTvLivePreview'

export const TvLiveScreen = observer(() => {
  const { favorites } = useCatalog()
  const library = useTvLibrary('live')
  const preview = useTvLivePreview(library)
  const onMenu = useCallback(
    (channel: StreamItem) => void openChannelActions(favorites, channel, () => void preview.watch(channel)),
    [favorites, preview],
  )
  return (
    <TvLibraryScreen
      library={library}
      Tile={TvChannelTile}
      aspectRatio={1.06}
      panelFraction={0.27}
      onSelect={preview.tap}
      onMenu={onMenu}
      hints={{
        grid: [
          {
            label: preview.shows(library.screen.selected) ? 'Pantalla completa' : 'Preview',
            keyLabel: 'OK',
          },
        ],
        preview: [
          { label: 'Volver', keyLabel: '←' },
          { label: 'Pantalla completa', keyLabel: 'OK' },
          { label: 'Opciones', keyLabel: 'MENU' },
        ],
      }}
    >
      <TvLiveSidePanel library={library} preview={preview} />
    </TvLibraryScreen>
  )
})

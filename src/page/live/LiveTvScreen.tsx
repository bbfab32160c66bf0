import { observer } from 'mobx-react-lite'
import { useCallback } from 'react'
import type { StreamItem } from '../../core/catalog'
import { columnsOfWidth } from '../library/phone/CatalogItems'
import { CatalogScreen, useCatalogScreen } from '../library/phone/CatalogScreen'
import { hideRecentItem, toggleTileFavorite } from '../library/phone/tileActions'
import type { FocusNode } from '../ui/focus'
import { useAppObjects } from '../window/AppObjects'
import { useDeviceLayout, usesLandscapeLayout, windowLayout } from '../window/layout'
import { ChannelRow } from './ChannelRow'
import { ChannelTile } from './ChannelTile'
import { LivePreviewPanel } from './LivePreviewPanel'
import { LiveSidePanel } from './LiveSidePanel'
import styles from './LiveTvScreen.module.css'
import { NoChannels } from './NoChannels'
import { useLivePreview } from './useLivePreview'

/** The channels on phones and tablets. The first tap plays a channel in the preview, the second one in the player. */
export const LiveTvScreen = observer(() => {
  const screen = useCatalogScreen('live')
  const preview = useLivePreview(screen)
  const { catalog } = useAppObjects()
  const layout = useDeviceLayout()
  const isWide = layout.width >= 760
  // Aligns the grid with the tabs above it.
  const padding = isWide && !usesLandscapeLayout(layout) ? 18 : 10
  // Phones in landscape show the preview on the right: above the channels, it would leave them no room.
  const isLow = windowLayout.height < 520

  const tileProps = useCallback(
    (channel: StreamItem, node: FocusNode) => ({
      channel,
      node,
      isFavorite: catalog.favorites.isFavorite(channel),
      isPreviewed: preview.shows(channel),
      onSelect: () => preview.tap(channel),
      onHold: () =>
        void (screen.showsRecents
          ? hideRecentItem(screen.recents, channel)
          : toggleTileFavorite(catalog, channel)),
    }),
    [catalog, preview, screen],
  )
  const tile = useCallback(
    (channel: StreamItem, index: number, node: FocusNode) => (
      <ChannelTile {...tileProps(channel, node)} index={index} />
    ),
    [tileProps],
  )
  const row = useCallback(
    (channel: StreamItem, _index: number, node: FocusNode) => <ChannelRow {...tileProps(channel, node)} />,
    [tileProps],
  )

  const { channel, picture } = preview
  return (
    <CatalogScreen
      screen={screen}
      tile={tile}
      row={row}
      rowHeight={60}
      gridShape={width => ({
        columns: columnsOfWidth(width - 2 * padding, 112),
        aspectRatio: isWide ? 1.02 : 0.95,
        padding,
      })}
      emptyState={<NoChannels screen={screen} />}
      besideList={() => <LiveSidePanel screen={screen} preview={preview} />}
      chosenPanel={
        channel && (
          <div className={styles.preview} data-low={isLow || undefined}>
            <LivePreviewPanel
              channel={channel}
              picture={picture}
              onFullScreen={preview.watch}
              onClose={preview.stop}
            />
          </div>
        )
      }
      chosenPanelPlace={isLow ? { edge: 'right', size: 300 } : { edge: 'top', size: 220 }}
    />
  )
})

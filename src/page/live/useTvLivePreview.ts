import { reaction, runInAction } from 'mobx'
import { useState } from 'react'
import type { StreamItem } from '../../core/catalog'
import type { TvLibrary } from '../library/tv/TvLibraryScreen'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import type { PlayerController } from '../player/PlayerController'
import { startPlayback } from '../player/startPlayback'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import { growingZapList } from './growingZapList'
import { LivePreview } from './LivePreview'
import { PreviewPlayer, playersOf } from './PreviewPlayer'
import { usePreviewInSight } from './usePreviewInSight'

/** The channel preview in the TV layout. Plays only while its channel is selected and the screen is visible. */
export function useTvLivePreview(library: TvLibrary): LivePreview {
  const app = useAppObjects()
  const { screen } = library
  const [preview] = useState(
    () =>
      new LivePreview(
        new PreviewPlayer(playersOf(app)),
        {
          maySee: channel => checkParentalForItem(app, channel),
          watch: (channel, playing) => playLiveChannel(app, library, channel, playing),
        },
        undefined,
        { showsAtOnce: true },
      ),
  )
  usePreviewInSight(preview, screen, {
    followMore: () =>
      reaction(
        () => ({
          isLeft: preview.channel !== undefined && !preview.shows(screen.selected),
          subject: screen.subject,
          listed: screen.listed,
        }),
        (now, before) => {
          if (!now.isLeft || before.isLeft) return
          const isReloaded = now.subject === before.subject && now.listed !== before.listed
          if (isReloaded) void followPreviewed(app, preview, library)
          else preview.stop()
        },
      ),
    goTo(channel) {
      const index = screen.indexOf(channel)
      if (index < 0) return false
      screen.selectCell(index)
      library.focus.focusGrid(index)
      return true
    },
  })
  return preview
}

/**
 * Selects the previewed channel again after an import has changed its address or its place in the list. Stops the preview
 * if the channel has gone.
 */
async function followPreviewed({ device }: AppObjects, preview: LivePreview, { screen, focus }: TvLibrary) {
  const { channel } = preview
  const { selected } = screen
  if (!channel) return
  const today = (await device.data.findItemToday(channel).catch(() => null)) ?? channel
  if (preview.channel !== channel) return
  // The viewer may have selected another channel in the meantime.
  const index = screen.selected === selected ? screen.indexOf(today) : -1
  if (index < 0) return preview.stop()
  const isFocused = focus.cells.nodeAt(screen.index).hasFocus
  runInAction(() => {
    preview.renew(today)
    screen.selectCell(index)
  })
  if (isFocused) focus.focusGrid()
}

async function playLiveChannel(
  app: AppObjects,
  { screen, focus }: TvLibrary,
  channel: StreamItem,
  playing: PlayerController | undefined,
) {
  const labels = { favorites: 'MIS CANALES', recents: 'ÚLTIMOS VISTOS' }
  const shown = {
    label: screen.panel in labels ? labels[screen.panel as keyof typeof labels] : screen.group,
    favoriteGroups: app.catalog.favorites.groupsOf('live'),
  }
  const zapList = screen.showsRecents
    ? { channels: screen.listed, ...shown }
    : growingZapList(screen.section, shown)
  const watched = await startPlayback(app, { type: 'live', channel, playing, zapList })
  if (watched?.chosenGroup) {
    screen.openGroup(watched.chosenGroup)
    await focus.focusFirstResult()
  } else focus.focusItem(channel)
}

import { reaction, runInAction } from 'mobx'
import { useState } from 'react'
import { type StreamItem, streamItemKey } from '../../core/catalog'
import type { TvLibrary } from '../library/tv/TvLibraryScreen'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import type { PlayerController } from '../player/PlayerController'
import { startPlayback } from '../player/startPlayback'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import { growingZapList } from './growingZapList'
import { LivePreview } from './LivePreview'
import { PreviewPlayer, playersOf } from './PreviewPlayer'
import { usePreviewInSight } from './usePreviewInSight'

/** The preview beside the channels of a TV. It plays only while its channel is selected and the viewer sees it. */
export function useTvLivePreview(library: TvLibrary): LivePreview {
  const app = useAppObjects()
  const { screen } = library
  const [preview] = useState(
    () =>
      new LivePreview(
        new PreviewPlayer(playersOf(app.device)),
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
        () => preview.channel && !preview.shows(screen.selected),
        isLeft => isLeft && void stopUnlessRenewed(app, preview, screen),
      ),
    goTo(channel) {
      screen.selectCell(screen.indexOf(channel))
      library.focus.focusItem(channel)
    },
  })
  return preview
}

/** Stops the preview of a channel that is no longer selected, unless an import has only changed its address. */
async function stopUnlessRenewed(
  { device }: AppObjects,
  preview: LivePreview,
  screen: Pick<TvLibrary['screen'], 'selected'>,
) {
  const { channel } = preview
  // Checks the name first, because the preview must stop at once when the viewer selects another channel.
  if (!channel || channel.name !== screen.selected?.name) return preview.stop()
  const today = await device.data.findItemToday(channel).catch(() => null)
  if (preview.channel !== channel) return
  if (today && screen.selected && streamItemKey(today) === streamItemKey(screen.selected))
    runInAction(() => (preview.channel = today))
  else preview.stop()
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

import { reaction } from 'mobx'
import { useEffect, useState } from 'react'
import type { StreamItem } from '../../core/catalog'
import type { TvLibrary } from '../library/tv/TvLibraryScreen'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import type { PlayerController } from '../player/PlayerController'
import { startPlayback } from '../player/startPlayback'
import { isFirstPageCovered, isFirstPageHidden } from '../ui/routes'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import { useSectionVisits } from '../window/SectionScope'
import { growingZapList } from './growingZapList'
import { LivePreview } from './LivePreview'
import { PreviewPlayer, pauseWhileHidden, playersOf } from './PreviewPlayer'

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
  useSectionVisits({ onHidden: preview.stop })
  useEffect(() => {
    const stops = [
      reaction(isFirstPageCovered, isCovered => isCovered && preview.stopBehind()),
      // The small picture stays until the large one covers it.
      reaction(isFirstPageHidden, isHidden => isHidden && preview.stop()),
      reaction(
        () => preview.channel && !preview.shows(screen.selected),
        isLeft => isLeft && preview.stop(),
      ),
      pauseWhileHidden(preview.picture),
    ]
    return () => {
      for (const stop of stops) stop()
      preview.stop()
    }
  }, [preview, screen])
  return preview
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

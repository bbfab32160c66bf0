import { reaction } from 'mobx'
import { useEffect, useState } from 'react'
import type { StreamItem } from '../../core/catalogue'
import type { TvCatalogue } from '../library/tv/TvCatalogueScreen'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import { startPlayback } from '../player/startPlayback'
import { isFirstPageCovered } from '../ui/routes'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import { useSectionVisits } from '../window/SectionScope'
import { growingZapList } from './growingZapList'
import { TvLivePreview } from './TvLivePreview'

/** The preview beside the channels of a TV. It plays only while its channel is selected and the viewer sees it. */
export function useTvLivePreview(catalogue: TvCatalogue): TvLivePreview {
  const app = useAppObjects()
  const { screen } = catalogue
  const [preview] = useState(
    () =>
      new TvLivePreview({
        maySee: channel => checkParentalForItem(app, channel),
        watch: channel => playLiveChannel(app, catalogue, channel),
      }),
  )
  useSectionVisits({ onHidden: preview.stop })
  useEffect(() => {
    const isLeftBehind = () => preview.channel && (isFirstPageCovered() || !preview.shows(screen.selected))
    const stopFollowing = reaction(isLeftBehind, isOver => isOver && preview.stop())
    return () => {
      stopFollowing()
      preview.stop()
    }
  }, [preview, screen])
  return preview
}

async function playLiveChannel(app: AppObjects, { screen, focus }: TvCatalogue, channel: StreamItem) {
  const labels = { favorites: 'MIS CANALES', recents: 'ÚLTIMOS VISTOS' }
  const shown = {
    label: screen.panel in labels ? labels[screen.panel as keyof typeof labels] : screen.group,
    favoriteGroups: app.catalog.favorites.groupsOf('live'),
  }
  const zapList = screen.showsRecents
    ? { channels: screen.listed, ...shown }
    : growingZapList(screen.section, shown)
  const watched = await startPlayback(app, { type: 'live', channel, zapList })
  if (watched?.chosenGroup) {
    screen.openGroup(watched.chosenGroup)
    await focus.focusFirstResult()
  } else focus.focusItem(channel)
}

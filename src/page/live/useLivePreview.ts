import { reaction } from 'mobx'
import { useEffect, useState } from 'react'
import type { CatalogScreenState } from '../library/phone/CatalogScreenState'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import { soundLevel } from '../player/phone/ScreenLevels'
import { startPlayback } from '../player/startPlayback'
import { isFirstPageCovered, isFirstPageHidden } from '../ui/routes'
import { useAppObjects } from '../window/AppObjects'
import { useSectionVisits } from '../window/SectionScope'
import { growingZapList } from './growingZapList'
import { LivePreview } from './LivePreview'
import { PreviewPlayer, pauseWhileHidden, playersOf } from './PreviewPlayer'

/** The preview of a screen with channels. It plays only while the viewer sees the screen and its list. */
export function useLivePreview(screen: CatalogScreenState): LivePreview {
  const app = useAppObjects()
  const [preview] = useState(
    () =>
      new LivePreview(new PreviewPlayer(playersOf(app.device, () => soundLevel(app.preferences))), {
        maySee: channel => checkParentalForItem(app, channel),
        watch: (channel, playing) => {
          const label = screen.view === 'favorites' ? 'FAVORITOS' : screen.group
          return startPlayback(app, {
            type: 'live',
            channel,
            playing,
            zapList: screen.showsRecents
              ? { channels: screen.items, label }
              : growingZapList(screen.section, { label }),
          })
        },
      }),
  )
  useSectionVisits({ onHidden: preview.stop })
  useEffect(() => {
    const stops = [
      reaction(isFirstPageCovered, isCovered => isCovered && preview.stopBehind()),
      // The small picture stays until the large one covers it.
      reaction(isFirstPageHidden, isHidden => isHidden && preview.stop()),
      reaction(() => app.catalog.activeProviderId, preview.stop),
    ]
    const unpause = pauseWhileHidden(preview.picture)
    return () => {
      for (const stop of stops) stop()
      unpause()
      preview.stop()
    }
  }, [app, preview])
  return preview
}

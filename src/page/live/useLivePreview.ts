import { reaction } from 'mobx'
import { useState } from 'react'
import type { CatalogScreenState } from '../library/phone/CatalogScreenState'
import { checkParentalForItem } from '../parental/checkParentalForItem'
import { startPlayback } from '../player/startPlayback'
import { useAppObjects } from '../window/AppObjects'
import { LivePreview } from './LivePreview'
import { PreviewPlayer, playersOf } from './PreviewPlayer'
import { usePreviewInSight } from './usePreviewInSight'
import { zapListFor } from './zapListFor'

/** The preview of a channel screen. Stops when the screen is hidden or another provider is chosen. */
export function useLivePreview(screen: CatalogScreenState): LivePreview {
  const app = useAppObjects()
  const [preview] = useState(
    () =>
      new LivePreview(new PreviewPlayer(playersOf(app)), {
        maySee: channel => checkParentalForItem(app, channel),
        watch: (channel, playing) =>
          startPlayback(app, { type: 'live', channel, playing, zapList: zapListFor(app, screen, channel) }),
      }),
  )
  usePreviewInSight(preview, screen, {
    followMore: () => {
      const stops = [
        reaction(() => app.catalog.activeProviderId, preview.stop),
        app.catalog.followItem(() => preview.channel, preview.renew),
      ]
      return () => {
        for (const stop of stops) stop()
      }
    },
  })
  return preview
}

import { reaction, when } from 'mobx'
import { useEffect } from 'react'
import type { StreamItem } from '../../core/catalog'
import type { CatalogSection } from '../data/CatalogSection'
import { isFirstPageCovered, isFirstPageHidden } from '../ui/routes'
import { useFormLeft } from '../window/layout'
import { useSectionVisits } from '../window/SectionScope'
import type { LivePreview } from './LivePreview'
import { holdWhileHidden } from './PreviewPlayer'

interface Channels {
  readonly section: CatalogSection
  readonly isRestored: boolean
}

interface Options {
  /** Stops the preview for further reasons until the returned function is called. */
  followMore: () => () => void
  /** Called with the channel that was playing when the window changed its layout, before it continues. */
  goTo?: (channel: StreamItem) => void
}

/** A preview plays only while the viewer sees it. */
export function usePreviewInSight(preview: LivePreview, screen: Channels, { followMore, goTo }: Options) {
  const { section } = screen
  useSectionVisits({ onHidden: preview.stop })
  useFormLeft(() => section.leavePlaying(preview.channel))
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each preview
  useEffect(() => {
    const left = section.takeLeftPlaying()
    const stops = [
      when(
        () => left !== undefined && screen.isRestored && section.isSettled,
        () => {
          goTo?.(left!)
          preview.tap(left!)
        },
      ),
      reaction(isFirstPageCovered, isCovered => isCovered && preview.stopBehind()),
      // The preview continues until the player's picture covers it.
      reaction(isFirstPageHidden, isHidden => isHidden && preview.stop()),
      holdWhileHidden(preview.picture),
      followMore(),
    ]
    return () => {
      for (const stop of stops) stop()
      preview.stop()
    }
  }, [preview])
}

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
  /** Starts the caller's own reactions, for example to stop the preview. Returns a function that ends them. */
  followMore: () => () => void
  /**
   * Selects the channel whose preview was playing when the window changed its layout. Called on the new screen, just
   * before that preview continues. If the new screen doesn't list the channel, returns false, and the preview ends.
   */
  goTo?: (channel: StreamItem) => boolean
}

/**
 * Plays the preview only while the viewer can see it. When the window switches to or from the TV layout, the preview of
 * the new screen continues with the same channel.
 */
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
          if (!goTo || goTo(left!)) preview.tap(left!)
        },
      ),
      reaction(isFirstPageCovered, isCovered => isCovered && preview.stopBehind()),
      // While the player opens, the preview continues until the player covers it completely.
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

import { reaction } from 'mobx'
import { useEffect } from 'react'
import { isFirstPageCovered, isFirstPageHidden } from '../ui/routes'
import { useSectionVisits } from '../window/SectionScope'
import type { LivePreview } from './LivePreview'
import { holdWhileHidden } from './PreviewPlayer'

/** A preview plays only while the viewer sees it. `followMore` follows what else ends it; its answer ends that. */
export function usePreviewInSight(preview: LivePreview, followMore: () => () => void) {
  useSectionVisits({ onHidden: preview.stop })
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each preview
  useEffect(() => {
    const stops = [
      reaction(isFirstPageCovered, isCovered => isCovered && preview.stopBehind()),
      // The small picture stays until the large one covers it.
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

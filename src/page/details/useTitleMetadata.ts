import { useLayoutEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'
import { type DescribedTitle, type MetadataOptions, TitleMetadata } from './TitleMetadata'

/** Metadata of the title that a component shows. Read it inside an observer. */
export function useTitleMetadata(
  title: DescribedTitle | undefined,
  options?: MetadataOptions,
): TitleMetadata {
  const { device } = useAppObjects()
  const [metadata] = useState(() => new TitleMetadata(device.discovery))
  // Runs before painting, or else the title would look unknown for a frame. Does nothing if the title hasn't changed.
  useLayoutEffect(() => void metadata.show(title, options))
  useLayoutEffect(() => () => metadata.close(), [metadata])
  return metadata
}

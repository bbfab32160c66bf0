import { useLayoutEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'
import { type DescribedTitle, type MetadataOptions, TitleMetadata } from './TitleMetadata'

/** What is known of a title while a component shows it: to be read inside an observer. */
export function useTitleMetadata(
  title: DescribedTitle | undefined,
  options?: MetadataOptions,
): TitleMetadata {
  const { device } = useAppObjects()
  const [metadata] = useState(() => new TitleMetadata(device.discovery))
  // Before anything is painted, or a title would look unknown for a frame. The same title again changes nothing.
  useLayoutEffect(() => void metadata.show(title, options))
  useLayoutEffect(() => () => metadata.close(), [metadata])
  return metadata
}

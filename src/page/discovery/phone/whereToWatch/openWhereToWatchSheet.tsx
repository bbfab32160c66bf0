import { openTitleDetails } from '../../../details/openTitleDetails'
import { openSheet } from '../../../ui/routes'
import type { FoundCopy } from '../../findOwnCopy'
import { WatchProvidersSheet } from './WatchProvidersSheet'
import { type FoundTitle, WhereToWatchSearchSheet } from './WhereToWatchSearchSheet'

/** Searches for a title, then shows the streaming services that have it and the user's own copy. */
export async function openWhereToWatchSheet(): Promise<void> {
  const found = await openSheet<FoundTitle>(close => <WhereToWatchSearchSheet close={close} />, {
    label: '¿Dónde lo veo?',
  })
  if (!found) return
  const copy = await openSheet<FoundCopy>(close => <WatchProvidersSheet {...found} close={close} />, {
    label: 'Dónde verlo',
  })
  if (copy) await openTitleDetails(copy.item)
}

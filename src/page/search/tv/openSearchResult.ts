import type { StreamItem } from '../../../core/catalog'
import { openTitleDetails } from '../../details/openTitleDetails'
import { startPlayback } from '../../player/startPlayback'
import type { AppObjects } from '../../window/AppObjects'

/**
 * Plays a channel, resumes a film, or shows the details of a series. Resolves when the player or the details page is
 * closed.
 */
export async function openSearchResult(app: AppObjects, item: StreamItem): Promise<void> {
  if (item.type === 'series') return openTitleDetails(item, { factsFirst: true })
  const what =
    item.type === 'movie'
      ? ({ type: 'movie', film: item } as const)
      : ({ type: 'live', channel: item, zapList: { channels: [item], label: 'CANALES' } } as const)
  await startPlayback(app, what, { from: 'whereLeft', returnsToOpener: true })
}

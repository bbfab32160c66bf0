import type { StreamItem } from '../../../core/catalog'
import { openTitleDetails } from '../../details/openTitleDetails'
import { startPlayback } from '../../player/startPlayback'
import type { AppObjects } from '../../window/AppObjects'

/** A channel or film plays, the film from where it was left; a series shows its facts. Resolves when it is closed. */
export async function openSearchResult(app: AppObjects, item: StreamItem): Promise<void> {
  if (item.type === 'series') return openTitleDetails(item, { factsFirst: true })
  const what =
    item.type === 'movie'
      ? ({ type: 'movie', film: item } as const)
      : ({ type: 'live', channel: item, zapList: { channels: [item], label: 'CANALES' } } as const)
  await startPlayback(app, what, { from: 'whereLeft', returnsToOpener: true })
}

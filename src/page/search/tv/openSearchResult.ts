import type { StreamItem } from '../../../core/catalogue'
import { openTitleDetails } from '../../details/openTitleDetails'
import { startPlayback } from '../../player/startPlayback'
import type { AppObjects } from '../../window/AppObjects'

/** A channel or film plays, the film from where it was left; a series shows its page. Resolves when it is closed. */
export async function openSearchResult(app: AppObjects, item: StreamItem): Promise<void> {
  if (item.type === 'series') await openTitleDetails(app, item)
  else if (item.type === 'movie')
    await startPlayback(app, { type: 'movie', film: item }, { from: 'whereLeft' })
  else await startPlayback(app, { type: 'live', channel: item })
}

import { loadPage, openPage } from '../ui/routes'
import type { TvWhereToWatchOptions } from './whereToWatch/TvWhereToWatchScreen'

/** Asks on a TV where a title can be watched; resolves when the page is closed again. */
export async function openTvWhereToWatch(options: TvWhereToWatchOptions = {}): Promise<void> {
  const code = await loadPage(() => import('./whereToWatch/TvWhereToWatchScreen'))
  if (code) await openPage<void>(close => <code.TvWhereToWatchScreen {...options} close={() => close()} />)
}

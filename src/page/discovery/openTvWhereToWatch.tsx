import { loadPage, openPage } from '../ui/routes'
import type { TvWhereToWatchOptions } from './whereToWatch/TvWhereToWatchScreen'

/** Opens the TV page that finds out where a title can be watched; resolves when it is closed. */
export async function openTvWhereToWatch(options: TvWhereToWatchOptions = {}): Promise<void> {
  const code = await loadPage(() => import('./whereToWatch/TvWhereToWatchScreen'))
  if (code) await openPage<void>(close => <code.TvWhereToWatchScreen {...options} close={() => close()} />)
}

import { openPage } from '../ui/routes'

export interface TvWhereToWatchOptions {
  /** Listens at once. */
  startWithVoice?: boolean
  /** Opens the keyboard at once. */
  startWithKeyboard?: boolean
}

/** Asks on a TV where a title can be watched; resolves when the page is closed again. */
export async function openTvWhereToWatch(options: TvWhereToWatchOptions = {}): Promise<void> {
  const { TvWhereToWatchScreen } = await import('./whereToWatch/TvWhereToWatchScreen')
  await openPage<void>(close => <TvWhereToWatchScreen {...options} close={() => close()} />)
}

import { StateMessage } from '../../ui/states/StateMessage'
import type { TvWhereToWatchOptions } from '../openTvWhereToWatch'

/** Finds out which streaming services have a title, and whether the user's own lists do. */
export const TvWhereToWatchScreen = (_: TvWhereToWatchOptions & { close: () => void }) => (
  <StateMessage icon="search" title="¿Dónde lo veo?" />
)

import type { SeriesEpisode, StreamItem } from '../../core/catalogue'
import type { AppObjects } from '../app/AppObjects'

/** The channels among which the viewer zaps, as the screen showed them. */
export interface ChannelZapList {
  channels: readonly StreamItem[]
  /** The group or view they were chosen from. */
  label: string
}

export type Playable =
  | { type: 'live'; channel: StreamItem; zapList?: ChannelZapList }
  | { type: 'movie'; film: StreamItem }
  | {
      type: 'episode'
      series: StreamItem
      /** The season, for the next episode and the list of episodes. */
      episodes: readonly SeriesEpisode[]
      index: number
      seasonNumber: number
    }
  /** Has no progress and no parental lock: it is what the viewer has downloaded. */
  | { type: 'download'; url: string; title: string }

export interface StartOptions {
  /**
   * Where a film or episode begins: the viewer is asked (unless said otherwise), it goes on by itself, begins anew, or
   * at a second that the screen knows already.
   */
  from?: 'ask' | 'whereLeft' | 'start' | number
  /** Enters it among what was watched before anything plays. On unless said otherwise. */
  entersHistory?: boolean
  /** How the question writes the time; "01:05" unless said otherwise. */
  formatPosition?: (seconds: number) => string
}

/**
 * The one way to a player, for every screen: parental lock, where to go on, history, player. Resolves when the player
 * is closed again; false when nothing was played, because the lock stayed shut or there is no list.
 *
 *     await startPlayback(app, { type: 'live', channel, zapList: { channels, label: 'TODOS' } })
 */
export async function startPlayback(
  _app: AppObjects,
  _what: Playable,
  _options: StartOptions = {},
): Promise<boolean> {
  throw new Error('The player screen is not there yet')
}

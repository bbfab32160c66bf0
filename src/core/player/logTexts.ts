import { maskUrlCredentials } from '../addresses/maskUrlCredentials'
import type { PlaybackErrorInfo, PlaybackSession, PlaybackStateSnapshot } from './playback'

/** How sessions and states read in the log: one line each, without account data. */
export const playbackSessionText = ({ type, url }: PlaybackSession): string =>
  `PlaybackSession(type: PlaybackContentType.${type}, url: ${maskUrlCredentials(url)})`

export const playbackErrorText = ({ message, details }: PlaybackErrorInfo): string =>
  `PlaybackErrorInfo(message: ${maskUrlCredentials(message)}, details: ${details === undefined ? null : maskUrlCredentials(details)})`

export function playbackStateText(state: PlaybackStateSnapshot): string {
  const parts = {
    health: `PlaybackHealth.${state.health}`,
    type: `PlaybackContentType.${state.type}`,
    playing: state.playing,
    buffering: state.buffering,
    pos: `${Math.trunc(state.positionMs / 1000)}s`,
    dur: `${Math.trunc(state.durationMs / 1000)}s`,
    rate: state.rate,
    vol: state.volume,
    muted: state.muted,
    recoveries: state.recoveries,
    error: state.error ? playbackErrorText(state.error) : null,
  }
  const text = Object.entries(parts).map(([name, value]) => `${name}: ${value}`)
  return `PlaybackStateSnapshot(${text.join(', ')})`
}

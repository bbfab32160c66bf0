import { maskUrlCredentials } from '../addresses/maskUrlCredentials'
import type { PlaybackErrorInfo, PlaybackStateSnapshot } from './playback'

/** The player's state as a line for the log, without user names and passwords. */
export function snapshotText(state: PlaybackStateSnapshot): string {
  const { health, type, playing, buffering, positionMs, durationMs, rate, volume, muted, recoveries, error } =
    state
  const seconds = (ms: number) => `${Math.floor(ms / 1000)}s`
  const values = {
    health: `PlaybackHealth.${health}`,
    type: `PlaybackContentType.${type}`,
    playing,
    buffering,
    pos: seconds(positionMs),
    dur: seconds(durationMs),
    rate,
    vol: volume,
    muted,
    recoveries,
    error: error ? errorText(error) : 'none',
  }
  const listed = Object.entries(values).map(([label, value]) => `${label}: ${value}`)
  return `PlaybackStateSnapshot(${listed.join(', ')})`
}

function errorText({ message, details = 'none' }: PlaybackErrorInfo) {
  return `PlaybackErrorInfo(message: ${message}, details: ${maskUrlCredentials(details)})`
}

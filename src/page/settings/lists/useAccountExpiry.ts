import { useEffect } from 'react'
import type { IptvProvider } from '../../../core/catalog'
import type { SettingsLists } from './SettingsLists'

/** Expiry date of an account, for observer components. Undefined for playlists and until the server responds. */
export function useAccountExpiry(
  { expiries }: SettingsLists,
  { id, isM3u }: IptvProvider,
): number | undefined {
  const { round } = expiries
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again
  useEffect(() => {
    if (!isM3u) void expiries.ask(id)
  }, [expiries, id, isM3u, round])
  return isM3u ? undefined : expiries.of(id)
}

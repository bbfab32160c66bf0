import { useEffect } from 'react'
import type { IptvProvider } from '../../../core/catalog'
import type { SettingsLists } from './SettingsLists'

/** For observers: when the account ends; undefined for playlists, and until its server has told. */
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

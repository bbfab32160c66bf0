import type { Accounts } from '../platform/accounts'

/**
 * Stores which file extension the account's channels need, according to the answer to its login: some accounts only get
 * segment playlists ("m3u8"). Stored addresses are adjusted when they are requested.
 */
export const keepFormats = (accounts: Accounts, providerId: number) => async (formats: unknown) => {
  const account = Array.isArray(formats) && (await accounts.read(providerId))
  if (!account) return
  const liveEnding = formats.includes('m3u8') && !formats.includes('ts') ? 'm3u8' : undefined
  if (liveEnding !== account.liveEnding) await accounts.write(providerId, { ...account, liveEnding })
}

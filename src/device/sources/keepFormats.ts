import type { Accounts } from '../platform/accounts'

/**
 * Stores the file extension that the account allows for channels, from the answer to its login: some accounts only get
 * segment playlists. Stored addresses are adjusted when they are requested.
 */
export const keepFormats = (accounts: Accounts, providerId: number) => async (formats: unknown) => {
  const account = Array.isArray(formats) && (await accounts.read(providerId))
  if (!account) return
  const liveEnding = formats.includes('m3u8') && !formats.includes('ts') ? 'm3u8' : undefined
  if (liveEnding !== account.liveEnding) await accounts.write(providerId, { ...account, liveEnding })
}

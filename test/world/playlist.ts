/*
 * Writes a catalog as playlist text, piece by piece, while the client reads it. `playlistReply`
 * supplies the address format, which callers can replace through `pathOf`, and `playlist` yields
 * channels, films and episodes in that order.
 */
import { artAddress } from './art'
import { messyListHead } from './messy'
import { type Call, inBlocks, type Reply } from './server'
import type { Account } from './xtream'

type Kind = 'live' | 'movie' | 'series'

/** The account's catalog as an M3U list. By default, its streams are at /KIND/USER/PASSWORD/FILE. */
export function playlistReply(
  account: Account,
  { origin }: Call,
  pathOf = (kind: Kind, file: string) =>
    [kind, encodeURIComponent(account.user), encodeURIComponent(account.password), file].join('/'),
): Reply {
  const addressOf = (kind: Kind, file: string) => `${origin}/${pathOf(kind, file)}`
  return {
    headers: { 'Content-Type': 'audio/x-mpegurl' },
    body: inBlocks(playlist(account, origin, addressOf)),
  }
}

function* playlist(
  { catalog, messy, rude }: Account,
  origin: string,
  addressOf: (kind: Kind, file: string) => string,
): Generator<string> {
  // Groups of all kinds share this map, so their ids must differ between kinds; otherwise the
  // later name would win.
  const groupNames = new Map(
    Object.values(catalog.groups).flatMap(groups => groups.map(({ id, name }) => [id, name])),
  )

  yield '#EXTM3U\n'
  if (messy) yield messyListHead
  for (const { id, name, groupId, logo, guideId } of catalog.channels) {
    const group = groupNames.get(groupId)!
    yield entry(name, group, artAddress(origin, logo), guideId)
    // A rude provider's channel addresses have no extension: `7` instead of `7.ts`.
    yield `${addressOf('live', `${id}${rude ? '' : '.ts'}`)}\n`
  }
  for (const { id, name, groupId, about, extension } of catalog.films) {
    yield entry(name, `VOD | ${groupNames.get(groupId)}`, artAddress(origin, about.poster))
    yield `${addressOf('movie', `${id}.${extension}`)}\n`
  }
  for (const { name, groupId, about, seasons } of catalog.shows) {
    // A list has no notion of seasons, so each episode is an entry of its own, and its name
    // carries the numbers: season 1, number 2 ends in "S01 E02".
    for (const { id, season, number, extension } of seasons.flat()) {
      yield entry(
        `${name} S0${season} E0${number}`,
        groupNames.get(groupId)!,
        artAddress(origin, about.poster),
      )
      yield `${addressOf('series', `${id}.${extension}`)}\n`
    }
  }
}

function entry(name: string, group: string, logo: string, guideId = ''): string {
  return `#EXTINF:-1 tvg-id="${guideId}" tvg-name="${name}" tvg-logo="${logo}" group-title="${group}",${name}\n`
}

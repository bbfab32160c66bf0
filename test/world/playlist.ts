import { artAddress } from './art'
import { messyListHead } from './messy'
import { type Call, inBlocks, type Reply } from './server'
import type { Account } from './xtream'

/** The account's catalog as an M3U list. */
export function playlistReply(account: Account, { origin }: Call): Reply {
  return { headers: { 'Content-Type': 'audio/x-mpegurl' }, body: inBlocks(playlist(account, origin)) }
}

function* playlist({ user, password, catalog, messy, rude }: Account, origin: string): Generator<string> {
  const groupNames = new Map(
    Object.values(catalog.groups).flatMap(groups => groups.map(({ id, name }) => [id, name])),
  )
  const login = `${encodeURIComponent(user)}/${encodeURIComponent(password)}`

  yield '#EXTM3U\n'
  if (messy) yield messyListHead
  for (const { id, name, groupId, logo, guideId } of catalog.channels) {
    const group = groupNames.get(groupId)!
    yield entry(name, group, artAddress(origin, logo), guideId)
    yield `${origin}/live/${login}/${id}${rude ? '' : '.ts'}\n`
  }
  for (const { id, name, groupId, about, extension } of catalog.films) {
    yield entry(name, `VOD | ${groupNames.get(groupId)}`, artAddress(origin, about.poster))
    yield `${origin}/movie/${login}/${id}.${extension}\n`
  }
  for (const { name, groupId, about, seasons } of catalog.shows) {
    for (const { id, season, number, extension } of seasons.flat()) {
      yield entry(
        `${name} S0${season} E0${number}`,
        groupNames.get(groupId)!,
        artAddress(origin, about.poster),
      )
      yield `${origin}/series/${login}/${id}.${extension}\n`
    }
  }
}

function entry(name: string, group: string, logo: string, guideId = ''): string {
  return `#EXTINF:-1 tvg-id="${guideId}" tvg-name="${name}" tvg-logo="${logo}" group-title="${group}",${name}\n`
}

import { artAddress } from './art'
import type { Account } from './xtream'

/**
 * In a list the group alone tells films and series from channels, so a channel group
 * must not be called after them.
 */
const listGroupNames: Record<string, string> = { 'ES | Cine y series': 'ES | Ficción' }

/** The account's catalogue as an M3U list. */
export function* playlist({ user, password, catalogue }: Account, origin: string): Generator<string> {
  const groupNames = new Map(
    Object.values(catalogue.groups).flatMap(groups => groups.map(({ id, name }) => [id, name])),
  )
  const groupName = (id: number) => groupNames.get(id) ?? ''
  const address = (kind: string, id: number, extension: string) =>
    `${origin}/${kind}/${encodeURIComponent(user)}/${encodeURIComponent(password)}/${id}.${extension}\n`

  yield `#EXTM3U\n`
  for (const { id, name, groupId, logo, guideId } of catalogue.channels) {
    const group = listGroupNames[groupName(groupId)] ?? groupName(groupId)
    yield entry(name, group, artAddress(origin, logo), guideId) + address('live', id, 'ts')
  }
  for (const { id, name, groupId, poster, extension } of catalogue.films) {
    const group = `VOD | ${groupName(groupId)}`
    yield entry(name, group, artAddress(origin, poster)) + address('movie', id, extension)
  }
  for (const { name, groupId, poster, seasons } of catalogue.shows) {
    for (const { id, season, number, extension } of seasons.flat()) {
      const episode = `${name} S0${season} E0${number}`
      yield entry(episode, groupName(groupId), artAddress(origin, poster)) + address('series', id, extension)
    }
  }
}

function entry(name: string, group: string, logo: string, guideId = ''): string {
  return `#EXTINF:-1 tvg-id="${guideId}" tvg-name="${name}" tvg-logo="${logo}" group-title="${group}",${name}\n`
}

import { playlistReply } from './playlist'
import type { Service } from './server'
import { type Account, xtreamServices } from './xtream'

/**
 * A playlist whose stream URLs expire when the playlist is requested again, like those of providers that change them
 * daily. The URLs contain a token: in the query for channels, in the path for everything else.
 */
export function fleetingServices(account: Account): Record<string, Service> {
  const streams = xtreamServices([account])
  let token = 'day0'
  return {
    'fleeting.m3u': call => {
      token = `day${Number(token.slice(3)) + 1}`
      return playlistReply(account, call, (kind, file) =>
        kind === 'live' ? `day/${kind}/${file}?token=${token}` : `day/${token}/${kind}/${file}`,
      )
    },
    day: call => {
      const [kind = '', file = ''] = call.path.slice(-2)
      if (!call.path.includes(token) && call.query.get('token') !== token) return { status: 403 }
      return streams[kind]!({ ...call, path: [kind, account.user, account.password, file] })
    },
  }
}

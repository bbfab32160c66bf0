import { artService } from './art'
import { evening } from './evening'
import { playlist } from './playlist'
import { serve, type WorldServer } from './server'
import { type Account, xtreamServices } from './xtream'

export type { Fault, LoggedRequest } from './server'

export interface World extends WorldServer {
  /** Address of an M3U list. */
  playlistUrl: string
  /** The same catalogue as an account: what a user types into the form. */
  account: { server: string; user: string; password: string }
}

/** Starts stand-ins for the services of the outside world on a free port of 127.0.0.1. */
export async function startWorld({ port = 0 }: { port?: number } = {}): Promise<World> {
  const account: Account = { user: 'eva', password: 'faro2024', catalogue: evening }
  const server = await serve(
    {
      art: artService,
      'evening.m3u': ({ origin }) => ({
        headers: { 'Content-Type': 'audio/x-mpegurl' },
        body: [...playlist(account, origin)].join(''),
      }),
      ...xtreamServices([account]),
    },
    port,
  )
  return {
    ...server,
    playlistUrl: `${server.origin}/evening.m3u`,
    account: { server: server.origin, user: account.user, password: account.password },
  }
}

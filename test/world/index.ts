import { artService } from './art'
import { evening } from './evening'
import type { Fault } from './faults'
import { fleetingServices } from './fleeting'
import { cloudGuideService } from './guide'
import { identityClient, identityService } from './identity'
import { type LargeSize, largeCatalog } from './large'
import { metadataKey, metadataService } from './metadata'
import { modelKey, modelService } from './model'
import { playlistReply } from './playlist'
import { oddEvening } from './rude'
import { type LoggedRequest, serve, type WorldServer } from './server'
import { trailerService } from './trailers'
import { type Account, signIn, xtreamServices } from './xtream'

export type { Fault, LoggedRequest }

/** What a user enters in the player's forms to add this provider. */
export interface Provider {
  account: { server: string; user: string; password: string }
  /** The same catalog as an M3U list. For `large`, the list has fewer films and series than the account. */
  playlistUrl: string
}

/** An ordinary provider, and several special ones. */
export interface World extends WorldServer, Provider {
  /** A catalog generated from a seed, as large as those of the largest providers. */
  large: Provider
  /** The ordinary catalog with the flaws of real providers. */
  messy: Provider
  /** Treats its viewers as many real providers do: see `Account` in xtream.ts and the oddities in rude.ts. */
  rude: Provider
  /** Older server software: single-byte characters, JSON objects instead of arrays, channels only as m3u8. */
  older: Provider
  expired: Provider
  /** Makes the ordinary account expire until the returned function is called or the test ends. */
  expire(): () => void
  /** The ordinary catalog as an M3U list whose addresses change with each request: see fleeting.ts. */
  fleetingUrl: string
  /** Settings for the movie-metadata service, the generative model and the cloud's functions. */
  metadata: { apiBase: string; imageBase: string; key: string }
  model: { base: string; key: string }
  functionsBase: string
  /** Environment variables for a player that uses this world. */
  environment: Record<string, string>
  /** An OpenID Connect service with an account picker. */
  identity: { issuer: string; client: string }
}

export interface WorldOptions {
  port?: number
  large?: Partial<LargeSize>
}

const largeSize: LargeSize = { seed: 1, channels: 60_000, films: 200_000, shows: 50_000 }

/** Playlists have an entry per episode, so they get fewer films and series: 200,000 entries at the default size. */
function inList({ films, shows, ...size }: LargeSize): LargeSize {
  return { ...size, films: films * 0.6, shows: shows / 25 }
}

/** Starts mock versions of all external services on 127.0.0.1, on any free port by default. */
export async function startWorld({ port = 0, large }: WorldOptions = {}): Promise<World> {
  const size = { ...largeSize, ...large }
  const accounts = {
    ordinary: { user: 'eva', password: 'faro2024', catalog: evening },
    large: { user: 'grande', password: 'mar&sal', catalog: largeCatalog(size), gzipGuide: true },
    messy: { user: 'lío', password: 'a/b #1', catalog: evening, messy: true },
    rude: { user: 'solo', password: 'uno1', catalog: oddEvening, rude: true },
    older: { user: 'abuela', password: 'radio1', catalog: evening, older: true },
    expired: { user: 'ayer', password: 'fin1', catalog: evening, expired: true },
  } satisfies Record<string, Account>

  const server = await serve(
    {
      art: artService,
      metadata: metadataService,
      model: modelService,
      identity: identityService(),
      trailers: trailerService,
      functions: cloudGuideService([evening, accounts.large.catalog]),
      'evening.m3u': call => playlistReply(accounts.ordinary, call),
      'large.m3u': call => playlistReply({ ...accounts.large, catalog: largeCatalog(inList(size)) }, call),
      ...fleetingServices(accounts.ordinary),
      ...xtreamServices(Object.values(accounts)),
    },
    port,
  )

  const provider = ({ user, password }: Account): Provider => {
    const login = new URLSearchParams({ username: user, password, type: 'm3u_plus', output: 'ts' })
    return {
      account: { server: server.origin, user, password },
      playlistUrl: `${server.origin}/get.php?${login}`,
    }
  }
  const metadata = {
    apiBase: `${server.origin}/metadata/3`,
    imageBase: `${server.origin}/metadata`,
    key: metadataKey,
  }
  return {
    ...server,
    metadata,
    environment: {
      TELVANE_TMDB_API: metadata.apiBase,
      TELVANE_TMDB_IMAGES: metadata.imageBase,
      TELVANE_TMDB_KEY: metadata.key,
      TELVANE_MODEL_API: `${server.origin}/model`,
      TELVANE_TRAILER_PAGE: `${server.origin}/trailers`,
    },
    model: { base: `${server.origin}/model`, key: modelKey },
    identity: { issuer: `${server.origin}/identity`, client: identityClient },
    functionsBase: `${server.origin}/functions/`,
    ...provider(accounts.ordinary),
    playlistUrl: `${server.origin}/evening.m3u`,
    fleetingUrl: `${server.origin}/fleeting.m3u`,
    large: { ...provider(accounts.large), playlistUrl: `${server.origin}/large.m3u` },
    messy: provider(accounts.messy),
    rude: provider(accounts.rude),
    older: provider(accounts.older),
    expired: provider(accounts.expired),
    expire() {
      const { user } = accounts.ordinary
      const answer = signIn({ ...accounts.ordinary, expired: true }, server.origin)
      const ends = [
        server.spoil(new RegExp(`^/(live|hls|movie|series)/${user}/`), { status: 403 }),
        server.spoil(new RegExp(`^/player_api\\.php\\?username=${user}&password=[^&]*$`), answer as Fault),
      ]
      return () => {
        for (const end of ends) end()
      }
    },
  }
}

import { Readable } from 'node:stream'
import { createGzip } from 'node:zlib'
import type { Catalog, Film } from './catalog'
import { xmltv } from './guide'
import { messy, messyGuideEnd } from './messy'
import { olderReply } from './older'
import { playlistReply } from './playlist'
import { categoryRecord, channelRecord, filmInfo, filmRecord, showInfo, showRecord } from './records'
import { type Call, inBlocks, json, jsonType, type Reply, type Service } from './server'
import { channelSegment, channelStream, episodeStream, filmStream } from './streams'

export interface Account {
  user: string
  password: string
  catalog: Catalog
  /** Sends records with the flaws of real providers. */
  messy?: boolean
  /** Compresses the programme guide with gzip. */
  gzipGuide?: boolean
  /**
   * Allows one connection per account, sends HLS playlists and segments without a length, and redirects channel
   * addresses without an extension to an HLS playlist.
   */
  rude?: boolean
  /**
   * Behaves like older server software: see older.ts. Sends channels only as m3u8, and lists the extensions of films as
   * ".mkv" instead of "mkv", and as "" instead of "mp4".
   */
  older?: boolean
  /** The account has expired: its streams are refused, although its lists still load. */
  expired?: boolean
}

export type AccountService = (account: Account, call: Call) => Promise<Reply> | Reply

/** The Xtream API, which many providers share: `player_api.php`, `get.php`, `xmltv.php` and the streams. */
export function xtreamServices(accounts: Account[]): Record<string, Service> {
  const loginOf = (user?: string | null, password?: string | null) =>
    accounts.find(account => account.user === user && account.password === password)

  const byQuery =
    (answer: AccountService, refused: Reply): Service =>
    async call => {
      const account = loginOf(call.query.get('username'), call.query.get('password'))
      if (!account) return refused
      return account.older ? olderReply(await answer(account, call)) : answer(account, call)
    }

  const byPath =
    (answer: AccountService): Service =>
    call => {
      const account = loginOf(call.path[1], call.path[2])
      return account && !account.expired ? answer(account, call) : { status: 403 }
    }

  return {
    'player_api.php': byQuery(playerApi, json({ user_info: { auth: 0 } })),
    'get.php': byQuery(playlistReply, { status: 403 }),
    'xmltv.php': byQuery(guideReply, { status: 403 }),
    live: byPath(oneAtATime(channelStream)),
    hls: byPath(channelSegment),
    movie: byPath(oneAtATime(filmStream)),
    series: byPath(oneAtATime(episodeStream)),
  }
}

/**
 * Makes a rude provider refuse a second stream until the first has ended, not counting channels played as HLS. Also
 * makes older servers refuse channels as .ts.
 */
function oneAtATime(answer: AccountService): AccountService {
  return (account, call) => {
    const isList = /(m3u8|\/\d+)$/.test(call.path.join('/'))
    if (account.older && call.path[0] === 'live' && !isList) return { status: 403 }
    if (!account.rude || isList) return answer(account, call)
    if (watching.has(account)) return { status: 403 }
    watching.add(account)
    void call.over.then(() => watching.delete(account))
    return answer(account, call)
  }
}

const watching = new WeakSet<Account>()

function guideReply({ catalog, gzipGuide, messy }: Account): Reply {
  const guide = inBlocks(xmltv(catalog, messy ? messyGuideEnd : undefined))
  return gzipGuide
    ? {
        headers: { 'Content-Type': 'application/gzip' },
        body: Readable.from(guide).pipe(createGzip({ level: 1 })),
      }
    : { headers: { 'Content-Type': 'application/xml' }, body: guide }
}

function playerApi(account: Account, { query, origin }: Call): Reply {
  const { catalog, messy, older } = account
  const { groups, channels, films, shows } = catalog
  switch (query.get('action')) {
    case null:
      return signIn(account, origin)
    case 'get_live_categories':
      return json(groups.live.map(categoryRecord))
    case 'get_vod_categories':
      return json(groups.movie.map(categoryRecord))
    case 'get_series_categories':
      return json(groups.series.map(categoryRecord))
    case 'get_live_streams':
      return list(channels, channel => channelRecord(channel, origin), messy)
    case 'get_vod_streams':
      return list(films, film => ({ ...filmRecord(film, origin), ...(older && oddEnding(film)) }), messy)
    case 'get_series':
      return list(shows, show => showRecord(show, origin), messy)
    case 'get_vod_info': {
      const film = catalog.film(Number(query.get('vod_id')))
      return json(film ? filmInfo(film, origin) : { info: [], movie_data: [] })
    }
    case 'get_series_info': {
      const show = catalog.show(Number(query.get('series_id')))
      if (!show) return json({ seasons: [], info: [], episodes: [] })
      return messy ? messySeriesInfo(showInfo(show, origin)) : json(showInfo(show, origin))
    }
    default:
      return json([])
  }
}

export const signIn = (account: Account, origin: string): Reply =>
  json({ user_info: userInfo(account), server_info: serverInfo(origin) })

/** Sends a JSON array while creating its records, so that the first of 200,000 arrive immediately. */
function list<Item>(items: Iterable<Item>, recordOf: (item: Item) => object, flawed = false): Reply {
  function* records() {
    for (const item of items) yield recordOf(item)
  }
  function* texts() {
    let separator = '['
    for (const record of flawed ? messy(records()) : records()) {
      yield separator + JSON.stringify(record)
      separator = ','
    }
    yield separator === '[' ? '[]' : ']'
  }
  return {
    headers: flawed ? { 'Content-Type': 'text/html; charset=UTF-8' } : jsonType,
    body: inBlocks(texts()),
  }
}

/**
 * Creates a reply that starts with a byte-order mark and a warning, and has all episodes in one list, with the numbers
 * of seasons and episodes as strings.
 */
function messySeriesInfo({ info, episodes }: ReturnType<typeof showInfo>): Reply {
  const flat = Object.values(episodes)
    .flat()
    .map(({ season, episode_num, ...episode }) => ({
      ...episode,
      season_num: String(season),
      episode_num: String(episode_num),
    }))
  const body = JSON.stringify({ info: { ...info, cover: '', movie_image: info.cover }, episodes: flat })
  return {
    headers: { 'Content-Type': 'text/html; charset=UTF-8' },
    body: `\ufeff<br />\n<b>Warning</b>: Undefined index in <b>api.php</b><br />\n${body}\n`,
  }
}

const oddEnding = ({ id, extension }: Film) => ({ container_extension: id % 2 ? '' : `.${extension}` })

function userInfo({ user, password, rude, older, expired }: Account) {
  return {
    username: user,
    password,
    message: '',
    auth: 1,
    status: expired ? 'Expired' : 'Active',
    exp_date: expired ? '1765000000' : '1924991999',
    is_trial: '0',
    active_cons: '0',
    created_at: '1760000000',
    max_connections: rude ? '1' : '2',
    allowed_output_formats: older ? ['m3u8'] : ['m3u8', 'ts'],
  }
}

function serverInfo(origin: string) {
  const { hostname, port } = new URL(origin)
  const now = new Date()
  return {
    url: hostname,
    port,
    https_port: '',
    server_protocol: 'http',
    rtmp_port: '',
    timezone: 'Europe/Madrid',
    timestamp_now: Math.floor(now.getTime() / 1000),
    time_now: now.toISOString().slice(0, 19).replace('T', ' '),
  }
}

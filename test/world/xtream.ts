import { artAddress } from './art'
import type { Catalogue, Channel, Film, Group, Show } from './catalogue'
import { liveStream } from './live'
import type { Call, Reply, Service } from './server'

export interface Account {
  user: string
  password: string
  catalogue: Catalogue
}

/** Added in the order of the catalogue, one an hour, so that "newest first" has an answer. */
const firstAddedAt = 1_760_000_000

/** The account interface that list providers share: `/player_api.php` and the streams behind it. */
export function xtreamServices(accounts: Account[]): Record<string, Service> {
  const login = (user: string | null | undefined, password: string | null | undefined) =>
    accounts.find(account => account.user === user && account.password === password)

  const stream =
    (answer: (account: Account, id: number, extension: string) => Promise<Reply> | Reply): Service =>
    ({ path: [, user, password, file = ''] }) => {
      const account = login(user, password)
      const [id, extension = ''] = file.split('.')
      return account ? answer(account, Number(id), extension) : { status: 403 }
    }

  return {
    'player_api.php': call => {
      const account = login(call.query.get('username'), call.query.get('password'))
      return account ? json(playerApi(call, account)) : json({ user_info: { auth: 0 } })
    },
    live: stream(({ catalogue }, id) => {
      const channel = catalogue.channel(id)
      return channel ? liveStream(channel) : { status: 404 }
    }),
  }
}

function json(value: unknown): Reply {
  return { headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(value) }
}

function playerApi({ query, origin }: Call, { user, password, catalogue }: Account): unknown {
  const { groups, channels, films, shows } = catalogue
  switch (query.get('action')) {
    case null:
      return { user_info: userInfo(user, password), server_info: serverInfo(origin) }
    case 'get_live_categories':
      return groups.live.map(categoryRecord)
    case 'get_vod_categories':
      return groups.movie.map(categoryRecord)
    case 'get_series_categories':
      return groups.series.map(categoryRecord)
    case 'get_live_streams':
      return Array.from(channels, (channel, i) => channelRecord(channel, i, origin))
    case 'get_vod_streams':
      return Array.from(films, (film, i) => filmRecord(film, i, origin))
    case 'get_series':
      return Array.from(shows, (show, i) => showRecord(show, i, origin))
    case 'get_series_info': {
      const show = catalogue.show(Number(query.get('series_id')))
      return show ? showInfo(show, origin) : { seasons: [], info: [], episodes: [] }
    }
    default:
      return []
  }
}

function userInfo(username: string, password: string) {
  return {
    username,
    password,
    message: '',
    auth: 1,
    status: 'Active',
    exp_date: '1924991999',
    is_trial: '0',
    active_cons: '0',
    created_at: String(firstAddedAt),
    max_connections: '2',
    allowed_output_formats: ['m3u8', 'ts'],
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

function categoryRecord({ id, name }: Group) {
  return { category_id: String(id), category_name: name, parent_id: 0 }
}

function channelRecord({ id, name, groupId, logo, guideId, adult }: Channel, i: number, origin: string) {
  return {
    num: i + 1,
    name,
    stream_type: 'live',
    stream_id: id,
    stream_icon: artAddress(origin, logo),
    epg_channel_id: guideId || null,
    added: String(firstAddedAt + i * 3600),
    is_adult: adult ? 1 : 0,
    category_id: String(groupId),
    category_ids: [groupId],
    custom_sid: null,
    tv_archive: 0,
    direct_source: '',
    tv_archive_duration: 0,
  }
}

function filmRecord(film: Film, i: number, origin: string) {
  return {
    num: i + 1,
    name: film.name,
    title: film.title,
    year: String(film.year),
    stream_type: 'movie',
    stream_id: film.id,
    stream_icon: artAddress(origin, film.poster),
    rating: String(film.rating),
    rating_5based: film.rating / 2,
    plot: film.overview,
    genre: film.genres.join(', '),
    release_date: `${film.year}-03-14`,
    added: String(firstAddedAt + i * 3600),
    is_adult: film.adult ? 1 : 0,
    category_id: String(film.groupId),
    category_ids: [film.groupId],
    container_extension: film.extension,
    custom_sid: null,
    direct_source: '',
  }
}

function showRecord(show: Show, i: number, origin: string) {
  return {
    num: i + 1,
    name: show.name,
    title: show.title,
    year: String(show.year),
    series_id: show.id,
    cover: artAddress(origin, show.poster),
    plot: show.overview,
    cast: '',
    director: '',
    genre: show.genres.join(', '),
    release_date: `${show.year}-09-21`,
    releaseDate: `${show.year}-09-21`,
    last_modified: String(firstAddedAt + i * 3600),
    rating: String(show.rating),
    rating_5based: show.rating / 2,
    backdrop_path: show.backdrop ? [artAddress(origin, show.backdrop)] : [],
    youtube_trailer: '',
    episode_run_time: String(show.minutes),
    category_id: String(show.groupId),
    category_ids: [show.groupId],
  }
}

function showInfo(show: Show, origin: string) {
  const cover = artAddress(origin, show.poster)
  return {
    seasons: show.seasons.map((episodes, i) => ({
      id: show.id * 10 + i,
      name: `Temporada ${i + 1}`,
      season_number: i + 1,
      episode_count: episodes.length,
      air_date: `${show.year + i}-09-21`,
      overview: '',
      cover,
      cover_big: cover,
    })),
    info: showRecord(show, 0, origin),
    episodes: Object.fromEntries(
      show.seasons.map((episodes, i) => [
        i + 1,
        episodes.map(({ id, season, number, title, plot, extension }) => ({
          id: String(id),
          episode_num: number,
          title: `${show.title} - S0${season}E0${number} - ${title}`,
          container_extension: extension,
          info: { plot, duration_secs: show.minutes * 60, movie_image: cover, season },
          custom_sid: '',
          added: String(firstAddedAt),
          season,
          direct_source: '',
        })),
      ]),
    ),
  }
}

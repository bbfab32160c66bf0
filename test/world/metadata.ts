/*
 * Answers requests about films and series from the titles in `art/index.json`, keeping no state
 * between calls. A request is first sorted into picture or API; for the API, `answerTo` picks
 * entries, and `list` or `details` turns them into records. An id is enough to find an entry
 * again, because `titlesOf` derives it from position and page, and `entryOf` reverses that.
 * Variety comes from arithmetic on ids rather than from chance, so tests can rely on it.
 */
import sharp from 'sharp'
import { artReply } from './art'
import art from './art/index.json'
import { type Call, json, type Reply, type Service } from './server'

/** Key for the movie-metadata service, which knows every title of the ordinary provider except the adult films. */
export const metadataKey = '00000000000000000000000000000000'

type Kind = 'movie' | 'tv'

/** Genre ids for films and for series, and the English name. */
const genres: Record<string, [movie: number, tv: number, english: string]> = {
  Acción: [28, 10759, 'Action'],
  Aventura: [12, 10759, 'Adventure'],
  'Ciencia ficción': [878, 10765, 'Science Fiction'],
  Comedia: [35, 35, 'Comedy'],
  Crimen: [80, 80, 'Crime'],
  Documental: [99, 99, 'Documentary'],
  Drama: [18, 18, 'Drama'],
  Familia: [10751, 10751, 'Family'],
  Fantasía: [14, 10765, 'Fantasy'],
  Misterio: [9648, 9648, 'Mystery'],
  Música: [10402, 10402, 'Music'],
  Romance: [10749, 18, 'Romance'],
  Suspense: [53, 9648, 'Thriller'],
  Terror: [27, 9648, 'Horror'],
}

/** Streaming services, with the colour of the badge that replaces their logo. */
const services: [id: number, name: string, colour: string][] = [
  [8, 'Netflix', '#c11119'],
  [35, 'Rakuten TV', '#bf0000'],
  [63, 'Filmin', '#008e95'],
  [119, 'Prime Video', '#0085b5'],
  [337, 'Disney+', '#1136bf'],
  [350, 'Apple TV+', '#444444'],
  [1773, 'SkyShowtime', '#5b2bd9'],
  [1899, 'Max', '#7c3aed'],
  [2241, 'Movistar+', '#0077a8'],
  // Prime Video again: its id is 119 in Spain, but 9 in some other countries.
  [9, 'Prime Video', '#0085b5'],
]

interface Entry {
  id: number
  kind: Kind
  about: (typeof art.titles)[number]
  /** 1 for the original. Higher parts are generated sequels, which fill further pages. */
  part: number
}

/**
 * Ids follow the position in the art index, so inserting a title there shifts later ids and
 * whatever depends on their remainders, such as videos and offers. More than 100 titles would run
 * into the ids of the second page.
 */
const originals: Entry[] = art.titles.map((about, i) => ({
  id: 5001 + i,
  kind: about.kind === 'movie' ? 'movie' : 'tv',
  about,
  part: 1,
}))
/**
 * Discovery announces this many pages, and `entryOf` refuses ids beyond them.
 */
const pages = 5

/** A page of titles. Later pages hold the sequels. */
function titlesOf(kind: Kind, page = 1): Entry[] {
  // The array and its entries are new on each call, so `chart` may sort the result in place
  // without disturbing `originals`. On page 3, title 5001 becomes 5201 with part 3.
  return originals
    .filter(entry => entry.kind === kind)
    .map(entry => ({ ...entry, id: entry.id + 100 * (page - 1), part: page }))
}

/**
 * For 5203, the page is 1 + floor(202 / 100) = 3. An id outside the pages gives undefined, and so
 * does one that belongs to the other kind.
 */
function entryOf(kind: Kind, id: number): Entry | undefined {
  const page = 1 + Math.floor((id - 5001) / 100)
  return page >= 1 && page <= pages ? titlesOf(kind, page).find(entry => entry.id === id) : undefined
}

/** The movie-metadata service: its API at `/metadata/3/…` and its pictures at `/metadata/t/p/SIZE/FILE`. */
export const metadataService: Service = call => {
  // The first part is the prefix that selected this service. For a picture, `rest` is `['p', SIZE,
  // FILE]`, and the size is ignored. Pictures come before the key check, so they load without a
  // key.
  const [, first, ...rest] = call.path
  if (first === 't') return picture(rest[2] ?? '')
  if (first !== '3') return { status: 404 }
  if (call.query.get('api_key') !== metadataKey) {
    return { ...json({ success: false, status_code: 7, status_message: 'Invalid API key.' }), status: 401 }
  }
  const answer = answerTo(rest, call)
  return answer
    ? json(answer)
    : { ...json({ success: false, status_code: 34, status_message: 'Not found.' }), status: 404 }
}

/**
 * Undefined becomes a 404 in the caller, whereas an empty list is still a successful answer.
 */
function answerTo(path: string[], call: Call): object | undefined {
  const [first, second, third] = path
  const page = Number(call.query.get('page') ?? 1)
  switch (first) {
    case 'trending':
      return list(rotated(titlesOf(second as Kind), third === 'day' ? 5 : 0), call)
    case 'discover':
      return list(discovered(second as Kind, page, call.query), call, pages)
    case 'search':
      return list(found(second as Kind, call.query), call)
    case 'watch':
      // `map` passes the index as second argument, so the position in the table becomes the
      // display priority.
      return { results: services.map(serviceRecord) }
    case 'movie':
    case 'tv':
      return /^\d+$/.test(second ?? '')
        ? aboutTitle(first, Number(second), third, call)
        : list(chart(first, second), call)
    default:
      return undefined
  }
}

/**
 * Names other than the two sorted charts share one order, so an unknown name gets a full list
 * rather than a 404.
 */
function chart(kind: Kind, name: string | undefined): Entry[] {
  const titles = titlesOf(kind)
  if (name === 'top_rated') return titles.sort((a, b) => b.about.rating - a.about.rating)
  if (name === 'upcoming') return titles.sort((a, b) => b.about.year - a.about.year)
  return rotated(titles, 3)
}

/** Titles of the requested genre come first, followed by the others, so that no screen stays empty. */
function discovered(kind: Kind, page: number, query: URLSearchParams): Entry[] {
  const service = query.get('with_watch_providers')
  // The player shows a single page per streaming service, a different one each day.
  if (service) return rotated(titlesOf(kind), Number(service) + page)
  // Without a genre this is 0, which matches no id, so the titles keep their order. Some series
  // genres share an id: 9648 puts mysteries, thrillers and horror first.
  const genre = Number(query.get('with_genres'))
  const fits = ({ about }: Entry) => about.genres.some(name => genreId(kind, name) === genre)
  const titles = titlesOf(kind, page)
  return [...titles.filter(fits), ...titles.filter(entry => !fits(entry))]
}

function found(kind: Kind, query: URLSearchParams): Entry[] {
  const words = folded(query.get('query') ?? '')
  const year = query.get('year') ?? query.get('first_air_date_year')
  // An empty search finds nothing; without the check of `words`, `includes('')` would match every
  // title.
  return titlesOf(kind).filter(
    ({ about }) =>
      words &&
      [about.title, about.english.title].some(title => folded(title).includes(words)) &&
      (!year || Number(year) === about.year),
  )
}

/**
 * Turns "¡Órbita-Baja!" into "orbita baja". The decomposition must come first, because it
 * separates accents from their letters; otherwise `ó` would end up as a space.
 */
function folded(text: string): string {
  return text
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
}

function aboutTitle(kind: Kind, id: number, subject: string | undefined, call: Call): object | undefined {
  const entry = entryOf(kind, id)
  if (!entry) return undefined
  switch (subject) {
    case undefined:
      return details(entry, call)
    case 'recommendations':
      // The list holds originals, so the recommendations for a sequel can include the title it
      // derives from.
      return list(
        rotated(titlesOf(kind), id).filter(other => other.id !== id),
        call,
      )
    case 'videos':
      return { id, results: videos(entry) }
    case 'watch':
      return { id, results: offers(entry, call.origin) }
    default:
      return undefined
  }
}

/**
 * The total assumes that all pages are equally long: 12 entries and 5 pages make 60.
 */
function list(entries: Entry[], call: Call, totalPages = 1) {
  const results = entries.map(entry => result(entry, call))
  const page = Number(call.query.get('page') ?? 1)
  return { page, results, total_pages: totalPages, total_results: results.length * totalPages }
}

/** A title as listed in results: in Spanish by default, in English if any other language is requested. */
function result({ id, kind, about, part }: Entry, { query }: Call) {
  const spanish = !query.get('language') || query.get('language')!.startsWith('es')
  const { title, overview } = spanish ? about : about.english
  const sequel = part > 1 ? ` ${part}` : ''
  // Sequels follow a year apart: part 3 of a film from 2020 is dated 2022-03-14.
  const date = `${about.year + part - 1}-${kind === 'movie' ? '03-14' : '09-21'}`
  return {
    id,
    ...(kind === 'movie'
      ? { title: title + sequel, original_title: about.title + sequel, release_date: date }
      : { name: title + sequel, original_name: about.title + sequel, first_air_date: date }),
    original_language: 'es',
    overview,
    poster_path: pictureName(about.poster),
    backdrop_path: about.backdrop ? pictureName(about.backdrop) : null,
    genre_ids: about.genres.map(name => genreId(kind, name)),
    vote_average: about.rating,
    vote_count: 1200,
    popularity: about.rating * 10,
    adult: false,
  }
}

/**
 * Extends the list record, but swaps `genre_ids` for objects with a name. Both follow the order of
 * `about.genres`, which is why the index `i` fits.
 */
function details(entry: Entry, call: Call) {
  const { about, kind } = entry
  const { genre_ids, ...record } = result(entry, call)
  const spanish = (call.query.get('language') ?? 'es').startsWith('es')
  return {
    ...record,
    genres: about.genres.map((name, i) => ({ id: genre_ids[i], name: spanish ? name : genres[name]![2] })),
    status: kind === 'movie' ? 'Released' : 'Returning Series',
    ...(kind === 'movie'
      ? { runtime: about.minutes }
      : { number_of_seasons: 2, number_of_episodes: 16, episode_run_time: [about.minutes] }),
  }
}

/** A third of the titles have no videos, and another third have only a teaser on YouTube, not a trailer. */
function videos({ id }: Entry) {
  // 5001 is divisible by 3 and has a trailer, 5002 has nothing, and 5003 has the teaser. The Vimeo
  // entry comes first and is a `Trailer` in both cases, so the type alone doesn't identify a
  // YouTube trailer.
  if (id % 3 === 1) return []
  const type = id % 3 === 0 ? 'Trailer' : 'Teaser'
  return [
    { id: `${id}a`, site: 'Vimeo', type: 'Trailer', key: `${id}`, name: 'Tráiler' },
    { id: `${id}b`, site: 'YouTube', type, key: `prueba_${id}`, name: 'Tráiler oficial' },
  ]
}

function offers({ id, kind }: Entry, origin: string) {
  // The `- 1` leaves out the last row, the second id of Prime Video, so new services belong above
  // it. For 5001, remainder 6 gives SkyShowtime, and three further on wraps round to Netflix.
  const service = (n: number) => serviceRecord(services[(id + n) % (services.length - 1)]!, n)
  const region = (code: string) => ({
    link: `${origin}/metadata/${kind}/${id}/watch?locale=${code}`,
    flatrate: [service(0), service(3)],
    ...(id % 2 ? { rent: [service(0), service(5)], buy: [service(5)] } : { ads: [service(6)] }),
  })
  // An id divisible by 7, such as 5005, has no offers in any country.
  return id % 7 === 0 ? {} : { ES: region('ES'), MX: region('MX'), US: region('US') }
}

/**
 * The logo's name must keep the form that `picture` looks for, or no badge is drawn.
 */
function serviceRecord([id, name]: (typeof services)[number], priority: number) {
  return { provider_id: id, provider_name: name, logo_path: `/service-${id}.png`, display_priority: priority }
}

/**
 * Throws for a genre that is missing from the table, so every genre in the art index needs a row
 * there.
 */
function genreId(kind: Kind, name: string): number {
  return genres[name]![kind === 'movie' ? 0 : 1]
}

/**
 * Moving 12 items by 14 starts at the third. For an empty list the remainder is NaN, which `slice`
 * treats as 0, so the result is empty too.
 */
function rotated<Item>(items: Item[], by: number): Item[] {
  const at = by % items.length
  return [...items.slice(at), ...items.slice(0, at)]
}

/** The service's pictures are all in one folder: `posters/artica.jpg` is `/posters-artica.jpg`. */
function pictureName(file: string): string {
  // `picture` turns the first hyphen back into a slash, so a folder's name mustn't contain one,
  // while a file's name may.
  return `/${file.replace('/', '-')}`
}

async function picture(name: string): Promise<Reply> {
  const service = services.find(([id]) => name === `service-${id}.png`)
  if (!service) return artReply(name.replace('-', '/'))
  const [, title, colour] = service
  const badge = `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="300">
    <rect width="300" height="300" fill="${colour}"/>
    <text x="150" y="200" font-family="sans-serif" font-size="150" font-weight="bold" fill="white" text-anchor="middle">${title[0]}</text>
  </svg>`
  return { headers: { 'Content-Type': 'image/png' }, body: await sharp(Buffer.from(badge)).png().toBuffer() }
}

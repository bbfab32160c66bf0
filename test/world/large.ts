/*
 * Computes a catalog of channels, films and series on demand. An index goes through `scrambled`
 * with the seed, and the bits of the result choose words, artwork and other details, while
 * language and group follow from the index itself. Listing and lookup by id call the same
 * functions, so both give equal items. Items aren't kept, so each read builds new objects.
 */
import art from './art/index.json'
import type { Catalog, Channel, Episode, Film, Group, Kind, Show, Title } from './catalog'

export interface LargeSize {
  seed: number
  channels: number
  films: number
  shows: number
}

/** A title is made of one of 40 things and one of 40 places. From the 1,601st item on, it also has a number. */
const things =
  'El faro,La isla,Las horas,El puente,Los inviernos,La carta,El relojero,La marea,Nueve días,El archivo,La estación,El jardín,Las llaves,El tren,La frontera,Los hijos,El silencio,La orquesta,El último verano,La casa,Tres noches,El mapa,La montaña,Las cenizas,El invitado,La fuga,El eclipse,Los vecinos,La corona,El mercado,La lluvia,El testigo,Las sombras,El hermano,La deuda,El circo,La semilla,El regreso,Los salvajes,La espera'.split(
    ',',
  )
const places =
  'de Ártica,de Umbría,del norte,de cobre,de abril,de Tarsis,del valle,de Orza,sin nombre,de papel,de sal,de nadie,del capitán,de madrugada,de cristal,de Lira,en llamas,de la sierra,bajo cero,de mi padre,de Helena,del desierto,de plata,del otro lado,a la deriva,de los martes,de hierro,sin retorno,de la niebla,de azúcar,del sur,de invierno,en silencio,de la reina,de octubre,de barro,a medianoche,de Inés,del bosque,de carbón'.split(
    ',',
  )
const languages = ['ES', 'LAT', 'EN', 'FR', 'IT', 'DE', 'PT', 'AR']
/**
 * The empty entry appears twice, so two of the eight choices add no quality to the name.
 */
const qualities = ['', '', ' FHD', ' HD', ' 4K', ' 1080p', ' SD', ' HEVC']
const genres = ['Acción', 'Drama', 'Comedia', 'Terror', 'Suspense', 'Aventura', 'Documental', 'Romance']
const themes = [
  'Noticias',
  'Deportes',
  'Infantil',
  'Música',
  'Documentales',
  'Generalistas',
  'Cultura',
  'Variedades',
]
/**
 * In the order of `themes`, because `groupsOf` passes one index for either list.
 */
const arabicThemes = ['أخبار', 'رياضة', 'أطفال', 'موسيقى', 'وثائقي', 'عام', 'ثقافة', 'منوعات']
const extensions = ['mp4', 'mkv'] as const
const episodesInShow = 10
/** Providers only have a guide for their better-known channels. */
const channelsWithGuide = 5200

/**
 * An item's id is this number plus its index, which lets the lookups below recover the index by
 * subtraction.
 */
const idOfFirst = { live: 1_000_000, movie: 2_000_000, series: 3_000_000 }
const firstGroup = { live: 1, movie: 1001, series: 2001 }
const posters = art.titles

/** Every item is computed from the seed and its index, so that a catalog of any size takes no memory. */
export function largeCatalog({ seed, channels, films, shows }: LargeSize): Catalog {
  const titleOf = (random: number, i: number): Title => {
    const { poster, overview, rating } = posters[random % posters.length]!
    // The shifts take the two words from different bits, so that they vary separately. Titles are
    // drawn rather than counted through, so two items can get the same words.
    const title = `${pick(things, random >>> 3)} ${pick(places, random >>> 9)}`
    return {
      title: i % 1600 < i ? `${title} ${1 + Math.floor(i / 1600)}` : title,
      year: 1960 + ((random >>> 5) % 66),
      genres: [pick(genres, i)],
      rating,
      minutes: 80 + (random % 60),
      overview,
      poster,
    }
  }

  // Eight neighbours share a number and differ in language, so no two channels get the same pair:
  // index 17 is "LAT" with number 3. A quality in the artwork's name is removed before another is
  // added.
  const channelAt = (i: number): Channel => {
    const random = scrambled(seed, i)
    const { logo, name } = pick(art.channels, random)
    return {
      id: idOfFirst.live + i,
      name: `${pick(languages, i)}: ${name.replace(/ [FU]?HD| 4K/, '')} ${1 + Math.floor(i / 8)}${pick(qualities, random >>> 7)}`,
      groupId: firstGroup.live + (i % 64),
      logo,
      guideId: i < channelsWithGuide ? `canal${i}.es` : '',
      picture: 'backdrops/ciudad.jpg',
    }
  }

  const filmAt = (i: number): Film => {
    // Films and series shift the seed by 1 and 2, so that the same index doesn't give a channel, a
    // film and a series the same random number.
    const random = scrambled(seed + 1, i)
    const title = titleOf(random, i)
    return {
      about: title,
      id: idOfFirst.movie + i,
      name: `${pick(languages, i)} - ${title.title} (${title.year})${pick(qualities, random >>> 7)}`,
      groupId: firstGroup.movie + (i % 64),
      extension: pick(extensions, i),
    }
  }

  const showAt = (i: number): Show => {
    const title = titleOf(scrambled(seed + 2, i), i)
    const id = idOfFirst.series + i
    return {
      about: title,
      id,
      name: `${pick(languages, i)} - ${title.title} (${title.year})`,
      groupId: firstGroup.series + (i % 64),
      // A getter, so that listing series doesn't build their episodes. Spreading or serialising a
      // series does run it.
      get seasons() {
        return [Array.from({ length: episodesInShow }, (_, e) => episode(id, e + 1))]
      },
    }
  }

  return {
    groups: {
      live: groupsOf('live', (language, theme) =>
        language === 'AR' ? `AR | ${arabicThemes[theme]}` : `${language} | ${themes[theme]}`,
      ),
      movie: groupsOf('movie', (language, theme) => `${language} | Películas ${genres[theme]}`),
      series: groupsOf('series', (language, theme) => `${language} | Series ${genres[theme]}`),
    },
    channels: sequence(channels, channelAt),
    films: sequence(films, filmAt),
    shows: sequence(shows, showAt),
    // Film 2,000,005 is index 5, computed directly without going through the list.
    channel: id => within(id - idOfFirst.live, channels, channelAt),
    film: id => within(id - idOfFirst.movie, films, filmAt),
    show: id => within(id - idOfFirst.series, shows, showAt),
  }
}

/**
 * Ids of different series stay apart as long as `number` is below 900: episode 1 of series
 * 3,000,000 is 3,000,000,101, and the next series starts 1,000 later.
 */
function episode(showId: number, number: number): Episode {
  return {
    id: showId * 1000 + 100 + number,
    season: 1,
    number,
    title: `Episodio ${number}`,
    plot: '',
    extension: 'mp4',
  }
}

/**
 * Eight languages times eight themes. Index 10 is the third language and the second theme, such as
 * "EN | Deportes". Items use their index modulo 64, a multiple of 8, so their language is also
 * their group's.
 */
function groupsOf(kind: Kind, name: (language: string, theme: number) => string): Group[] {
  return Array.from({ length: 64 }, (_, i) => ({
    id: firstGroup[kind] + i,
    name: name(pick(languages, i), Math.floor(i / languages.length)),
  }))
}

/**
 * Unlike a bare generator, this can be iterated repeatedly, starting from the first item each
 * time.
 */
function sequence<Item>(length: number, at: (i: number) => Item): Iterable<Item> {
  return {
    *[Symbol.iterator]() {
      for (let i = 0; i < length; i++) yield at(i)
    },
  }
}

/**
 * An id outside the range gives `undefined`, and so does `NaN`, for which both comparisons are
 * false.
 */
function within<Item>(i: number, length: number, at: (i: number) => Item): Item | undefined {
  return i >= 0 && i < length ? at(i) : undefined
}

/**
 * Needs a list that isn't empty and an `n` that isn't negative, since `%` keeps the sign. Callers
 * therefore shift with `>>>`, not `>>`.
 */
function pick<Item>(from: readonly Item[], n: number): Item {
  return from[n % from.length]!
}

/** A 32-bit number that looks random but is always the same for this seed and index. */
function scrambled(seed: number, i: number): number {
  // `Math.imul` keeps the exact low 32 bits, which an ordinary product could lose to rounding.
  // Adding 1 keeps index 0 and seed 0 from multiplying to zero.
  let n = Math.imul(i + 1, 0x9e3779b1) ^ Math.imul(seed + 1, 0x85ebca6b)
  n = Math.imul(n ^ (n >>> 15), 0x2c1b3c6d)
  n = Math.imul(n ^ (n >>> 12), 0x297a2d39)
  // `>>> 0` makes the signed result of `^` unsigned, as `pick` and the remainders in `titleOf`
  // need.
  return (n ^ (n >>> 15)) >>> 0
}

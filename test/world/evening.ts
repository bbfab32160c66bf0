/*
 * Builds the catalog of the ordinary provider from the titles and channels in the art index, once,
 * when the module is loaded. Groups come first, because channels, films and series look up their
 * group ids by name. Ids follow from positions in the lists, so they stay the same from run to run
 * as long as the lists do.
 */
import art from './art/index.json'
import type { Catalog, Channel, Episode, Film, Group, Show, Title } from './catalog'

const titles: (Title & { kind: string })[] = art.titles
const films = titles.filter(title => title.kind === 'movie')
const shows = titles.filter(title => title.kind === 'series')

/** Further versions of a film: title, group, and what the provider adds before and after the title. */
const filmVersions: [title: string, group: string, prefix: string, suffix: string][] = [
  ['La luz de Ártica', '4K | UHD', '4K - ', ' (2024) 4K HDR'],
  ['La luz de Ártica', 'LAT | Películas', 'LAT - ', ' (2024) Latino HD'],
  ['La luz de Ártica', 'EN | Movies', 'EN - ', ' (2024) SD'],
  ['Órbita baja', '4K | UHD', '4K - ', ' (2025) 4K'],
  ['Órbita baja', 'LAT | Películas', 'LAT - ', ' (2025) Latino 720p'],
  ['Nueve inviernos', '4K | UHD', '4K - ', ' (2019) UHD'],
  ['Donde duerme el viento', 'LAT | Películas', 'LAT - ', ' (2024) Latino FHD'],
]

const adultFilms = ['Noche de terciopelo XXX', 'Vecinos sin cortinas +18']

const episodeTitles = [
  'La primera marea',
  'Lo que quedó en el muelle',
  'Nadie llama a esta hora',
  'Tres versiones del mismo martes',
  'El invitado',
  'Bajo la lámpara',
  'Una llave de más',
  'Cuando vuelva la luz',
]

const adultPattern = /XXX|18/

/**
 * Numbers the distinct names in order of first appearance: `A, B, A` with 101 as the first id
 * gives A 101 and B 102.
 */
function groupsOf(names: string[], firstId: number): Group[] {
  return [...new Set(names)].map((name, i) => ({ id: firstId + i, name }))
}

/**
 * The name must be among the groups; otherwise this throws while the module loads.
 */
function idOf(groups: Group[], name: string): number {
  return groups.find(group => group.name === name)!.id
}

/**
 * The first ids 1, 101 and 201 keep the three kinds apart as long as live channels and films have
 * at most 100 groups each.
 */
const liveGroups = groupsOf([...art.channels.map(channel => channel.group), 'XXX | Adultos'], 1)
const filmGroups = groupsOf(
  [...films.map(filmGroup), ...filmVersions.map(([, group]) => group), 'XXX | Adultos'],
  101,
)
const showGroups = groupsOf(shows.map(showGroup), 201)

/**
 * New films are grouped by year, older ones by their first genre: 2024 gives `ES | Estrenos 2024`.
 * The group list and the films both use this function, so that `idOf` finds each name.
 */
function filmGroup({ year, genres }: Title): string {
  return year >= 2024 ? `ES | Estrenos ${year}` : `ES | ${genres[0]}`
}

function showGroup({ genres }: Title): string {
  return `ES | Series ${genres[0]}`
}

/**
 * Titles without a backdrop drop out here. The channels take these pictures in turn and start
 * again from the first when they run out.
 */
const backdrops = titles.flatMap(title => title.backdrop ?? [])

const channels: Channel[] = [
  ...art.channels,
  { name: 'Medianoche 18+', group: 'XXX | Adultos', logo: '' },
].map(({ name, group, logo }, i) => ({
  id: 1001 + i,
  name,
  groupId: idOf(liveGroups, group),
  logo,
  guideId: `${name.replaceAll(' ', '')}.es`,
  picture: backdrops[i % backdrops.length]!,
  adult: adultPattern.test(name),
}))

/**
 * Versions of a film share one `about`, which shows that they belong together although their names
 * differ. Ids and extensions are given after joining the three lists, so inserting a film shifts
 * those of all that follow: 2001 is an mp4, 2002 an mkv, and so on.
 */
const eveningFilms: Film[] = [
  ...films.map(film => ({
    about: film,
    name: `ES - ${film.title} (${film.year})`,
    groupId: idOf(filmGroups, filmGroup(film)),
  })),
  ...filmVersions.map(([title, group, prefix, suffix]) => ({
    about: films.find(film => film.title === title)!,
    name: `${prefix}${title}${suffix}`,
    groupId: idOf(filmGroups, group),
  })),
  ...adultFilms.map(name => ({
    about: { title: name, year: 2020, genres: ['Adultos'], rating: 5, minutes: 80, overview: '', poster: '' },
    name,
    groupId: idOf(filmGroups, 'XXX | Adultos'),
    adult: true,
  })),
].map((film, i) => ({ ...film, id: 2001 + i, extension: i % 2 ? 'mkv' : 'mp4' }))

/**
 * The series have one, two and three seasons in turn, so that each number occurs once there are
 * three series.
 */
const eveningShows: Show[] = shows.map((show, i) => ({
  about: show,
  id: 3001 + i,
  name: `ES - ${show.title} (${show.year})`,
  groupId: idOf(showGroups, showGroup(show)),
  seasons: seasonsOf(3001 + i, 1 + (i % 3)),
}))

/**
 * Each season has the same eight titles. The id combines series, season and episode: episode 3 in
 * season 2 of series 3002 is 3002203. With ten or more seasons, ids would run into the range of
 * the next series.
 */
function seasonsOf(showId: number, count: number): Episode[][] {
  return Array.from({ length: count }, (_, s) =>
    episodeTitles.map((title, e) => ({
      id: showId * 1000 + (s + 1) * 100 + e + 1,
      season: s + 1,
      number: e + 1,
      title,
      plot: `Temporada ${s + 1}, episodio ${e + 1}: ${title.toLowerCase()}, y todo lo que nadie quiso contar.`,
      extension: e % 2 ? 'mkv' : 'mp4',
    })),
  )
}

/**
 * The catalog of the ordinary provider: invented channels, films and series, named and grouped as providers do it.
 * Import tests depend on the number of each.
 */
export const evening: Catalog = {
  groups: { live: liveGroups, movie: filmGroups, series: showGroups },
  channels,
  films: eveningFilms,
  shows: eveningShows,
  channel: id => channels.find(channel => channel.id === id),
  film: id => eveningFilms.find(film => film.id === id),
  show: id => eveningShows.find(show => show.id === id),
}

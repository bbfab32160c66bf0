/*
 * Converts catalog items into the records of the provider's API. List records come from
 * `channelRecord`, `filmRecord` and `showRecord`; `filmInfo` and `showInfo` embed the same records
 * in their details, so list and detail agree. Pictures become full addresses on the given origin.
 */
import { artAddress } from './art'
import type { Channel, Film, Group, Show } from './catalog'

/**
 * Seconds since 1970, as a string. Items are added an hour apart, so that "newest first" gives a definite order, except
 * in large catalogs: the times repeat after 1,000 items.
 */
const addedAt = (id: number) => String(1_760_000_000 + (id % 1000) * 3600)

/**
 * The id is a string here and in the items' `category_id`, while `category_ids` has numbers;
 * clients that compare them must convert.
 */
export function categoryRecord({ id, name }: Group) {
  return { category_id: String(id), category_name: name, parent_id: 0 }
}

/**
 * An empty guide id becomes null, which tells a channel without a programme guide from one that
 * has it.
 */
export function channelRecord({ id, name, groupId, logo, guideId, adult }: Channel, origin: string) {
  return {
    num: id % 1_000_000,
    name,
    stream_type: 'live',
    stream_id: id,
    stream_icon: artAddress(origin, logo),
    epg_channel_id: guideId || null,
    added: addedAt(id),
    is_adult: adult ? 1 : 0,
    category_id: String(groupId),
    category_ids: [groupId],
    custom_sid: null,
    tv_archive: 0,
    direct_source: '',
    tv_archive_duration: 0,
  }
}

/**
 * The catalog rates out of ten, so the five-point rating is half of it: 7.4 becomes 3.7, as a
 * number, while `rating` is a string.
 */
export function filmRecord(film: Film, origin: string) {
  return {
    num: film.id % 1_000_000,
    name: film.name,
    title: film.about.title,
    year: String(film.about.year),
    stream_type: 'movie',
    stream_id: film.id,
    stream_icon: artAddress(origin, film.about.poster),
    rating: String(film.about.rating),
    rating_5based: film.about.rating / 2,
    plot: film.about.overview,
    genre: film.about.genres.join(', '),
    release_date: `${film.about.year}-03-14`,
    added: addedAt(film.id),
    is_adult: film.adult ? 1 : 0,
    category_id: String(film.groupId),
    category_ids: [film.groupId],
    container_extension: film.extension,
    custom_sid: null,
    direct_source: '',
  }
}

/**
 * The release date is given under two spellings, which must stay equal. Without a backdrop, the
 * list of pictures is empty rather than null.
 */
export function showRecord(show: Show, origin: string) {
  return {
    num: show.id % 1_000_000,
    name: show.name,
    title: show.about.title,
    year: String(show.about.year),
    series_id: show.id,
    cover: artAddress(origin, show.about.poster),
    plot: show.about.overview,
    cast: '',
    director: '',
    genre: show.about.genres.join(', '),
    release_date: `${show.about.year}-09-21`,
    releaseDate: `${show.about.year}-09-21`,
    last_modified: addedAt(show.id),
    rating: String(show.about.rating),
    rating_5based: show.about.rating / 2,
    backdrop_path: show.about.backdrop ? [artAddress(origin, show.about.backdrop)] : [],
    youtube_trailer: '',
    episode_run_time: String(show.about.minutes),
    category_id: String(show.groupId),
    category_ids: [show.groupId],
  }
}

/**
 * Episodes are grouped under their season's number, taken from the first episode, or from the
 * position if the season is empty. Season ids append the index to the show's id: 3001 gives 30010
 * and 30011, which stays unambiguous up to ten seasons. Each season airs a year after the one
 * before.
 */
export function showInfo(show: Show, origin: string) {
  const cover = artAddress(origin, show.about.poster)
  return {
    seasons: show.seasons.map((episodes, i) => ({
      id: show.id * 10 + i,
      name: `Temporada ${i + 1}`,
      season_number: i + 1,
      episode_count: episodes.length,
      air_date: `${show.about.year + i}-09-21`,
      overview: '',
      cover,
      cover_big: cover,
    })),
    info: showRecord(show, origin),
    episodes: Object.fromEntries(
      show.seasons.map((episodes, i) => [
        episodes[0]?.season ?? i + 1,
        episodes.map(({ id, season, number, title, plot, extension }) => ({
          id: String(id),
          episode_num: number,
          title: `${show.about.title} - S0${season}E0${number} - ${title}`,
          container_extension: extension,
          info: { plot, duration_secs: show.about.minutes * 60, movie_image: cover, season },
          custom_sid: '',
          added: addedAt(id),
          season,
          direct_source: '',
        })),
      ]),
    ),
  }
}

/**
 * Starts from the list record, so that picture, genres, date and rating can't differ between the
 * two halves. The duration is converted from minutes: 90 become 5400 seconds.
 */
export function filmInfo(film: Film, origin: string) {
  const record = filmRecord(film, origin)
  return {
    info: {
      name: film.about.title,
      movie_image: record.stream_icon,
      backdrop_path: film.about.backdrop ? [artAddress(origin, film.about.backdrop)] : [],
      plot: film.about.overview,
      genre: record.genre,
      releasedate: record.release_date,
      rating: record.rating,
      duration_secs: film.about.minutes * 60,
    },
    movie_data: record,
  }
}

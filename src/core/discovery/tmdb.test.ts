/*
 * Covers the path from a device's locale to the titles on screen: the language and country to ask
 * for, and the reading of records into list items, hero entries and details. Pictures go through
 * the same `imageUrl` function, built on a test address. The readers differ in strictness:
 * `tmdbItemOf` throws on a malformed record, `parseTrendingItem` returns undefined, and
 * `tmdbDetailsOf` leaves unusable values empty or undefined.
 */
import { expect, test } from 'vitest'
import { genres } from './genres'
import { genreBrowserRegion, tmdbDefaultRegion, tmdbLanguageTag } from './locale'
import { tmdbDetailsOf } from './tmdbDetails'
import { parseTrendingItem, tmdbImageFor, tmdbImagesAt, tmdbItemOf } from './tmdbItem'

const imageUrl = tmdbImagesAt('https://images.test')

// "es-419" has a region, so the fallback to Spain doesn't apply, but three characters aren't a
// country, which leaves the US. `Intl.Locale` throws on "" and "¡", so these have neither language
// nor region.
test.each([
  ['es', 'es-ES', 'ES'],
  ['pt_BR', 'pt-BR', 'BR'],
  ['en-US', 'en-US', 'US'],
  ['es-419', 'es-419', 'US'],
  ['zh-Hant-TW', 'zh-TW', 'TW'],
  ['fr', 'en-US', 'US'],
  ['', 'en-US', 'US'],
  ['¡', 'en-US', 'US'],
])('a device in "%s" gets answers in %s, with titles for %s', (locale, language, region) => {
  expect([tmdbLanguageTag(locale), tmdbDefaultRegion(locale)]).toEqual([language, region])
})

// `Intl.Locale` replaces outdated region codes, which turns "DD" into "DE".
test.each([
  ['es-MX', 'MX'],
  ['de-DD', 'DE'],
  ['en', 'ES'],
  ['es-419', 'ES'],
  ['¡', 'ES'],
])('genres on a screen in "%s" are those of %s', (locale, region) => {
  expect(genreBrowserRegion(locale)).toBe(region)
})

test('films and series become items with the same ten strings', () => {
  expect(
    tmdbItemOf(
      'movie',
      { id: 603, title: 'Norte', poster_path: '/p.jpg', release_date: '1999-03-31', vote_average: 8 },
      imageUrl,
    ),
  ).toEqual({
    id: '603',
    media_type: 'movie',
    title: 'Norte',
    original_title: '',
    poster_path: 'https://images.test/t/p/w500/p.jpg',
    backdrop_path: '',
    release_date: '1999-03-31',
    first_air_date: '',
    vote_average: '8.0',
    overview: '',
  })
  // A series prefers `name` to `title`, so "no" must not appear in the result.
  const series = {
    id: 1,
    title: 'no',
    name: 'Faro',
    original_name: 'Lighthouse',
    first_air_date: '2019',
    poster_path: null,
  }
  expect(tmdbItemOf('series', series, imageUrl)).toMatchObject({
    media_type: 'tv',
    title: 'Faro',
    original_title: 'Lighthouse',
    poster_path: '',
    release_date: '',
    first_air_date: '2019',
    vote_average: '',
  })
  // Votes must be numbers here, whereas `tmdbDetailsOf` also accepts them as strings.
  expect(() => tmdbItemOf('movie', { vote_average: '8' }, imageUrl)).toThrow()
  expect(() => tmdbItemOf('movie', null, imageUrl)).toThrow()
})

// The width in the given address selects the list of sizes: 1280 means backdrops, others posters.
// No poster size reaches 800, so the original is used, while 1120 still fits into 1280.
test.each([
  ['a small tile', 'w500/p.jpg', 240, 'w342/p.jpg'],
  ['a poster on a sharp screen', 'w500/p.jpg', 800, 'original/p.jpg'],
  ['a picture behind a page of 1920 px', 'w1280/b.jpg', 2560, 'original/b.jpg'],
  ['the same on a phone', 'w1280/b.jpg', 1120, 'w1280/b.jpg'],
])('the picture for %s', (_, given, width, asked) => {
  const at = (path: string) => `https://images.test/t/p/${path}`
  expect(tmdbImageFor(at(given), width)).toBe(at(asked))
})

test('the hero accepts titles from the service and from the cloud', () => {
  // The item already holds the vote as text with one decimal, so 7.26 arrives at the hero as
  // "7.3".
  const film = tmdbItemOf(
    'movie',
    { id: 7, title: 'Norte', release_date: '2019-05-01', vote_average: 7.26 },
    imageUrl,
  )
  expect(parseTrendingItem(film)).toMatchObject({
    tmdbId: 7,
    mediaType: 'movie',
    year: '2019',
    rating: '7.3',
  })
  // None of the date fields is present, so `year` is used, and cutting it to four characters
  // leaves "99" as it is.
  expect(
    parseTrendingItem({
      id: '8',
      name: 'Faro',
      mediaType: 'tv',
      backdropUrl: 'b',
      posterUrl: 'p',
      year: '99',
      rating: '8',
      genre: 'Drama',
    }),
  ).toMatchObject({
    title: 'Faro',
    mediaType: 'tv',
    backdrop: 'b',
    poster: 'p',
    year: '99',
    rating: '8',
    genre: 'Drama',
  })
  // "0" is a number but not a positive id; the other two don't match the pattern for whole numbers
  // and count as 0.
  expect(['0', 'abc', ''].map(id => parseTrendingItem({ id, title: 'Norte' }))).toEqual([
    undefined,
    undefined,
    undefined,
  ])
  expect(parseTrendingItem({ id: '1', title: '' })).toBeUndefined()
})

test('details may contain numbers as strings, or nothing at all', () => {
  // The null genre is dropped, but the one without an id stays, with its name alone.
  const record = {
    name: ' Faro ',
    first_air_date: '2019-04-01',
    vote_average: '7.86',
    number_of_seasons: '2',
    number_of_episodes: 0,
    backdrop_path: '/b.jpg',
    genres: [{ id: '18', name: 'Drama' }, null, { name: 'Misterio' }],
  }
  expect(tmdbDetailsOf('series', record, imageUrl)).toMatchObject({
    title: 'Faro',
    year: '2019',
    voteAverage: 7.86,
    seasonCount: 2,
    episodeCount: 0,
    backdropUrl: 'https://images.test/t/p/w1280/b.jpg',
    fullBackdropUrl: 'https://images.test/t/p/original/b.jpg',
    posterUrl: '',
    genres: [{ id: 18, name: 'Drama' }, { name: 'Misterio' }],
  })
  // A vote of 0 means that nobody has voted and becomes undefined, while an episode count of 0
  // above is kept.
  expect(tmdbDetailsOf('movie', { release_date: '', vote_average: 0, genres: 'no' }, imageUrl)).toMatchObject(
    {
      year: '',
      voteAverage: undefined,
      genres: [],
    },
  )
})

test('every genre has an id for films and one for series', () => {
  expect(genres).toHaveLength(17)
  // The genre shares its film id with "Familia"; only the series id tells them apart.
  expect(genres.find(({ name }) => name === 'Infantil')).toMatchObject({
    movieId: 10751,
    seriesId: 10762,
  })
})

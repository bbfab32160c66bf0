import type { Random } from '../random'

/**
 * Chooses the titles featured at the top of a home screen. A coin toss decides whether a film or a series comes next;
 * films and series each keep their order. At most half of all titles are used.
 */
export function mixTitles<Title>(
  movies: readonly Title[],
  series: readonly Title[],
  most: number,
  random: Random,
): Title[] {
  const mixed: Title[] = []
  let nextMovie = 0
  let nextSeries = 0
  const steps = Math.min(most, Math.floor((movies.length + series.length) / 2))
  while (mixed.length < steps) {
    const isMovie = (random() < 0.5 && nextMovie < movies.length) || nextSeries >= series.length
    mixed.push(isMovie ? movies[nextMovie++]! : series[nextSeries++]!)
  }
  return mixed
}

/** The results shown when searching for where to watch a title: film, series, film … up to six. */
export function interleaveFound<Title extends { media_type: string }>(found: readonly Title[]): Title[] {
  const movies = found.filter(({ media_type }) => media_type === 'movie')
  const series = found.filter(({ media_type }) => media_type === 'tv')
  return Array.from({ length: 6 }, (_, i) => [movies[i], series[i]])
    .flat()
    .filter(title => title !== undefined)
    .slice(0, 6)
}

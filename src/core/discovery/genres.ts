/** A genre of the metadata service, which counts films and series by ids of their own. */
export interface Genre {
  /** On every screen, and in the keys of what is kept for it. */
  name: string
  movieId: number
  seriesId: number
}

const table: [name: string, movieId: number, seriesId: number][] = [
  ['Acción', 28, 10759],
  ['Aventura', 12, 10759],
  ['Animación', 16, 16],
  ['Drama', 18, 18],
  ['Comedia', 35, 35],
  ['Terror', 27, 9648],
  ['Ciencia Ficción', 878, 10765],
  ['Fantasía', 14, 10765],
  ['Romance', 10749, 18],
  ['Misterio', 9648, 9648],
  ['Suspense', 53, 9648],
  ['Crimen', 80, 80],
  ['Documental', 99, 99],
  ['Histórica', 36, 18],
  ['Musical', 10402, 18],
  ['Familia', 10751, 10751],
  ['Infantil', 10751, 10762],
]

/** In the order in which every screen lists them. Some share an id and are still genres of their own. */
export const genres: readonly Genre[] = table.map(([name, movieId, seriesId]) => ({
  name,
  movieId,
  seriesId,
}))

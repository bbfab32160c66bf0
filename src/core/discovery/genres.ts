/** A genre of the metadata service, which has separate ids for films and series. */
export interface Genre {
  /** Shown on screens. Favourite genres are stored by this name, so don't change it. */
  name: string
  movieId: number
  seriesId: number
  /**
   * Names by which the genre's groups are found in the user's lists. A word of four letters or more also finds longer
   * words that start with it: "comed" finds "COMEDIAS".
   */
  groups: readonly string[]
}

const table: [name: string, movieId: number, seriesId: number, groups: string][] = [
  ['Acción', 28, 10759, 'accion, action'],
  ['Aventura', 12, 10759, 'aventur, adventur'],
  ['Animación', 16, 16, 'animac, animat, animad, anime, dibujos'],
  ['Drama', 18, 18, 'drama'],
  ['Comedia', 35, 35, 'comed, humor'],
  ['Terror', 27, 9648, 'terror, horror, miedo'],
  ['Ciencia Ficción', 878, 10765, 'ficcion, fiction, sci fi'],
  ['Fantasía', 14, 10765, 'fantas'],
  ['Romance', 10749, 18, 'romance, romanti, amor'],
  ['Misterio', 9648, 9648, 'misteri, myster'],
  ['Suspense', 53, 9648, 'suspens, thriller, intriga'],
  ['Crimen', 80, 80, 'crime, policia'],
  ['Documental', 99, 99, 'document'],
  ['Histórica', 36, 18, 'histor'],
  ['Musical', 10402, 18, 'music'],
  ['Familia', 10751, 10751, 'famil'],
  ['Infantil', 10751, 10762, 'infantil, kids, ninos, peques'],
]

/** In the order in which screens list them. Some share an id but are still separate genres. */
export const genres: readonly Genre[] = table.map(([name, movieId, seriesId, groups]) => ({
  name,
  movieId,
  seriesId,
  groups: groups.split(', '),
}))

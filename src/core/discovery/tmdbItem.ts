/** A title in a list of the metadata service. Every value is a text, empty when the service gives none. */
export interface TmdbItem {
  id: string
  media_type: 'movie' | 'tv'
  title: string
  /** In the language it was made in. */
  original_title: string
  /** A whole address, 500 pixels wide. */
  poster_path: string
  /** A whole address, 1280 pixels wide. */
  backdrop_path: string
  /** "2019-05-01"; films only. */
  release_date: string
  /** Series only. */
  first_air_date: string
  /** With one digit after the point, "7.3". */
  vote_average: string
  overview: string
}

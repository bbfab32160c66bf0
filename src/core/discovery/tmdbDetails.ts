/** What the metadata service knows of one title. */
export interface TmdbDetails {
  title: string
  /** In the language it was made in. */
  originalTitle: string
  /** In the language of the device; empty when there is none in it. */
  overview: string
  /** "2019"; empty when unknown, like the other texts. */
  year: string
  /** From 0 to 10. */
  voteAverage?: number
  /** 780 pixels wide. */
  posterUrl: string
  /** 1280 pixels wide. */
  backdropUrl: string
  /** As large as there is one. */
  fullBackdropUrl: string
  genres: { id: number; name: string }[]
  /** Films only. */
  runtimeMinutes?: number
  /** Series only. */
  seasonCount?: number
  episodeCount?: number
}

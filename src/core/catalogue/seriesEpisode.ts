/** An episode as its server lists it in a season. */
export interface SeriesEpisode {
  id: string
  /** "Episodio" when the server gives none. */
  title: string
  /** 0 when the server gives none. */
  episodeNumber: number
  /** "mp4" when the server gives none. */
  containerExtension: string
  plot: string | null
}

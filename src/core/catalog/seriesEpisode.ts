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

/** What a series' own server tells of it. */
export interface SeriesInfo {
  plot: string | null
  cover: string | null
  /** By the number of the season; each in the order of its episodes. */
  seasons: Record<string, SeriesEpisode[]>
}

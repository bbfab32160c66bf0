/** An episode as its server lists it. */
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

/** Information about a series from its own server. */
export interface SeriesInfo {
  plot: string | null
  cover: string | null
  /** By season number, each in episode order. */
  seasons: Record<string, SeriesEpisode[]>
}

/** Stands between the media engine and the providers of films and episodes. */
export interface FilmRelay {
  /** Nothing is asked of the provider before the engine asks for the film. The address may hold account placeholders. */
  openFilm(url: string): Promise<RelayedFilm>
}

export interface RelayedFilm {
  /** What the engine opens. It holds for this film, until it is closed. */
  address(): Promise<string>
  /** Resolves when the provider is free for another stream. */
  close(): Promise<void>
}

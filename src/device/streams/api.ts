/** Stands between the media engine and the providers of films and episodes. */
export interface FilmRelay {
  /** Tells that a channel is being watched, until it is closed. The engine opens it by its own address. */
  openChannel(url: string): Promise<Watched>
  /** Nothing is asked of the provider before the film's address is asked for. The address may hold account placeholders. */
  openFilm(url: string): Promise<RelayedFilm>
}

export interface Watched {
  /** Resolves when the provider is free for another stream. */
  close(): Promise<void>
}

export interface RelayedFilm extends Watched {
  /**
   * What the engine opens: it holds for this film, until it is closed. Fails with the reason when its provider doesn't
   * send it; closing the film ends the wait.
   */
  address(): Promise<string>
}

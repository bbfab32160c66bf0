/** Connects the media engine with the providers of films and episodes. */
export interface FilmRelay {
  /**
   * Call this before playing a channel: it pauses downloads from the same account until the returned value is closed.
   * Channels aren't relayed; the engine opens them directly at the provider.
   */
  openChannel(url: string): Promise<Watched>
  /**
   * Prepares to relay a film. Sends no request to the provider until `address` is called. `url` may contain account
   * placeholders.
   */
  openFilm(url: string): Promise<RelayedFilm>
}

export interface Watched {
  /**
   * Lets paused downloads continue. For a film, first closes the connection to its provider, which is free for another
   * stream once this resolves.
   */
  close(): Promise<void>
}

export interface RelayedFilm extends Watched {
  /**
   * The address for the engine to open, valid until this film is closed. Fails with the reason if the provider doesn't
   * send the film; closing the film ends the wait.
   */
  address(): Promise<string>
}

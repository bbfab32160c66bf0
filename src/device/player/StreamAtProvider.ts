import type { PlaybackSession } from '../../core/player/playback'
import type { FilmRelay, RelayedFilm, Watched } from '../streams/api'

export interface ProviderAccess {
  /**
   * Replaces the placeholders in a stored address with the account's user name and password. Only use the result for
   * the request itself.
   */
  addressOnTheWire: (url: string) => Promise<string>
  /** Relays films and episodes. Channels are only reported to it, so that downloads from the same account pause. */
  films: FilmRelay
}

/** A player's open stream at a provider: one at a time, because many accounts allow no more. */
export class StreamAtProvider {
  readonly #access: ProviderAccess
  #open?: { url: string; relay: Watched }
  #closed: Promise<void> = Promise.resolve()

  constructor(access: ProviderAccess) {
    this.#access = access
  }

  /**
   * Returns the address that the media engine should open, once the provider is free. Reopening a film reuses its
   * relay, if still open, which saves a request.
   */
  async address({ type, url }: PlaybackSession, request: AbortSignal): Promise<string> {
    const { films, addressOnTheWire } = this.#access
    if (this.#open?.url !== url) await this.close()
    if (/^https?:/i.test(url) && !this.#open) {
      this.#open = { url, relay: await (type === 'live' ? films.openChannel(url) : films.openFilm(url)) }
    }
    // Asking the relay for its address sends a request to the provider, so this doesn't ask if the viewer has already
    // moved on to another stream.
    const isFilm = type === 'vod' && this.#open && !request.aborted
    return isFilm ? (this.#open!.relay as RelayedFilm).address() : addressOnTheWire(url)
  }

  /**
   * Closes the open stream, if there is one. Resolves when the provider is free, even if an earlier call closed the
   * stream.
   */
  close(): Promise<void> {
    const relay = this.#open?.relay
    this.#open = undefined
    if (relay) this.#closed = close(relay)
    return this.#closed
  }
}

async function close(relay: Watched) {
  // Fails if the relay's thread has died, but then the relay is already closed.
  await relay.close().catch(() => {})
  ;(relay as Partial<Disposable>)[Symbol.dispose]?.()
}

import type { PlaybackSession } from '../../core/player/playback'
import type { FilmRelay, RelayedFilm, Watched } from '../streams/api'

export interface ProviderAccess {
  /** Puts account data into an address, for the wire only. */
  addressOnTheWire: (url: string) => Promise<string>
  /** Films and episodes come through it. */
  films: FilmRelay
}

/** What a player has open at a provider: one stream at a time, since many accounts allow no more. */
export class StreamAtProvider {
  readonly #access: ProviderAccess
  #open?: { url: string; relay: Watched }
  #closed: Promise<void> = Promise.resolve()

  constructor(access: ProviderAccess) {
    this.#access = access
  }

  /** A film that is opened anew keeps its relay, which knows it. Any other stream waits until the provider is free. */
  async address({ type, url }: PlaybackSession, request: AbortSignal): Promise<string> {
    const { films, addressOnTheWire } = this.#access
    if (this.#open?.url !== url) await this.close()
    if (/^https?:/i.test(url) && !this.#open) {
      this.#open = { url, relay: await (type === 'live' ? films.openChannel(url) : films.openFilm(url)) }
    }
    // Nothing is asked of the provider for who has gone on to another stream.
    const isFilm = type === 'vod' && this.#open && !request.aborted
    return isFilm ? (this.#open!.relay as RelayedFilm).address() : addressOnTheWire(url)
  }

  /** Resolves when the provider is free, whoever closed the stream. */
  close(): Promise<void> {
    const relay = this.#open?.relay
    this.#open = undefined
    if (relay) this.#closed = close(relay)
    return this.#closed
  }
}

async function close(relay: Watched) {
  // Its thread may have died, and then it is closed.
  await relay.close().catch(() => {})
  ;(relay as Partial<Disposable>)[Symbol.dispose]?.()
}

import { RpcTarget } from 'capnweb'
import { type Accounts, takeAccountsFrom } from '../platform/accounts'
import type { FilmRelay, RelayedFilm } from './api'
import { LoopbackServer, sendError } from './LoopbackServer'
import { ProviderFilm } from './ProviderFilm'
import { StreamTokens } from './StreamTokens'
import { sendBytes } from './sendBytes'

/** Runs in the thread that connects the media engine with the providers of films. */
export class StreamsThread extends RpcTarget implements Pick<FilmRelay, 'openFilm'> {
  readonly #films = new StreamTokens<ProviderFilm>()
  readonly #server = LoopbackServer.start({
    film: async ({ request, response, path }) => {
      const film = this.#films.subjectOf(path[0]!)
      if (film) await sendBytes(request, response, film)
      else sendError(response, 401, 'invalid_session')
    },
  })

  takeAccounts(accounts: Accounts) {
    takeAccountsFrom(accounts)
  }

  async openFilm(url: string): Promise<RelayedFilm> {
    const { origin } = await this.#server
    // A film kept on this device already has a local address.
    if (/^http:\/\/127\.0\.0\.1:\d+\/offline\//.test(url))
      return new OpenFilm(
        async () => url,
        async () => {},
      )
    const film = new ProviderFilm(url)
    const token = this.#films.issue(film)
    return new OpenFilm(
      async () => {
        await film.open()
        // The engine opens a segment playlist directly at the provider, because the addresses in the playlist are
        // relative to its own address.
        return film.isPlaylist ? film.wireAddress() : `${origin}/film/${token}`
      },
      () => {
        this.#films.revoke(token)
        return film.close()
      },
    )
  }
}

class OpenFilm extends RpcTarget implements RelayedFilm {
  readonly #address: () => Promise<string>
  readonly #close: () => Promise<void>

  constructor(address: () => Promise<string>, close: () => Promise<void>) {
    super()
    this.#address = address
    this.#close = close
  }

  address() {
    return this.#address()
  }

  close() {
    return this.#close()
  }

  /** Called when the player that held this film is gone. */
  [Symbol.dispose]() {
    void this.#close()
  }
}

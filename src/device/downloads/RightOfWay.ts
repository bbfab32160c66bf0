import { accountInAddress, serverOf } from '../../core/addresses/accounts'
import { Listeners } from '../../core/listeners'
import { addressOnTheWire } from '../platform/accounts'

/**
 * Identifies the account that an address uses, or its server if it has no account. The result doesn't depend on the
 * list that the address is from.
 */
export async function accountOf(url: string): Promise<string> {
  const address = await addressOnTheWire(url)
  const account = accountInAddress(address)
  return account ? `${account.servers[0]} ${account.user}` : (serverOf(address) ?? address)
}

/** Pauses downloads from accounts that are being watched, because most accounts allow one connection. */
export class RightOfWay {
  #taken: readonly string[] = []
  #told = Promise.resolve()
  readonly #changes = new Listeners<void>()

  /**
   * Pauses downloads from the accounts of these addresses, and lets all others continue. Each call replaces the
   * previous one, so always pass every address that is being watched. Resolves when the connections of the paused
   * downloads have been closed.
   */
  giveWayTo(watched: readonly string[]): Promise<void> {
    const accounts = Promise.all(watched.map(accountOf))
    const before = this.#told
    const told = async () => {
      // Calls take effect in the order in which they were made, even if a later one finds its accounts first.
      await before
      this.#taken = await accounts
      this.#changes.emit()
    }
    const telling = told()
    this.#told = telling.catch(() => {})
    return telling
  }

  isFreeFor(account: string): boolean {
    return !this.#taken.includes(account)
  }

  /**
   * Calls `letGo` each time the accounts being watched change and this one is among them, until the returned value is
   * disposed. Check `isFreeFor` first: if the account is already taken, `letGo` isn't called immediately.
   */
  onTaken(account: string, letGo: () => void): Disposable {
    return this.#changes.add(() => {
      if (!this.isFreeFor(account)) letGo()
    })
  }

  async whenFreeFor(account: string, signal: AbortSignal) {
    while (!this.isFreeFor(account) && !signal.aborted) {
      await new Promise<void>(resolve => {
        const goOn = () => {
          subscription[Symbol.dispose]()
          signal.removeEventListener('abort', goOn)
          resolve()
        }
        const subscription = this.#changes.add(goOn)
        signal.addEventListener('abort', goOn)
      })
    }
    signal.throwIfAborted()
  }
}

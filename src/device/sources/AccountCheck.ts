import { accountInAddress, providersInAddress, serverOf } from '../../core/addresses/accounts'
import type { IptvProvider } from '../../core/catalog'
import { type Clock, systemClock } from '../../core/clock'
import type { AccountProblem } from '../../core/sources/importProblems'
import type { Accounts } from '../platform/accounts'
import { keepFormats } from './keepFormats'
import { XtreamClient } from './XtreamClient'

const askAgainMs = 5 * 60_000

interface Answer {
  askedAt: number
  problem: Promise<AccountProblem | undefined>
}

/**
 * Finds out whether streams fail because of their account. Sends the sign-in request, which doesn't count as a
 * connection, at most once in five minutes for each account.
 */
export class AccountCheck {
  readonly #providerById: (id: number) => Promise<IptvProvider | null>
  readonly #accounts: Accounts
  readonly #clock: Clock
  /** By server, user and password, so that a corrected password is checked immediately. */
  readonly #answers = new Map<string, Answer>()

  constructor(
    providerById: (id: number) => Promise<IptvProvider | null>,
    accounts: Accounts,
    clock: Clock = systemClock,
  ) {
    this.#providerById = providerById
    this.#accounts = accounts
    this.#clock = clock
  }

  /** Undefined if the account is fine, its server gives no usable answer, or the list has no account. */
  async problemOf(providerId: number): Promise<AccountProblem | undefined> {
    const account = accountOf(await this.#providerById(providerId))
    if (!account) return undefined
    const now = this.#clock.now()
    let answer = this.#answers.get(account.key)
    if (!answer || now - answer.askedAt >= askAgainMs) {
      answer = { askedAt: now, problem: this.#ask(providerId, account.server) }
      this.#answers.set(account.key, answer)
    }
    return answer.problem
  }

  /** Call when a stream plays: its account works again, whatever the last answer was. */
  async streamPlays(url: string) {
    if (this.#answers.size === 0) return
    for (const providerId of providersInAddress(url)) {
      const account = accountOf(await this.#providerById(providerId))
      const answer = account && this.#answers.get(account.key)
      if (answer) answer.problem = Promise.resolve(undefined)
    }
  }

  async #ask(providerId: number, server: string): Promise<AccountProblem | undefined> {
    const client = new XtreamClient({
      providerId,
      server,
      keepFormats: keepFormats(this.#accounts, providerId),
    })
    try {
      return (await client.authenticate()) ?? undefined
    } catch (error) {
      const { code, cause } = error as { code?: unknown; cause?: unknown }
      // If `cause` is set, the refusal was a web page, perhaps from a firewall, which doesn't know the account.
      return code === 'wrongAccount' && !cause ? 'wrongAccount' : undefined
    }
  }
}

/** The list's own account: that of its "get.php?username=…" address if it is a playlist. */
function accountOf(provider: IptvProvider | null): { server: string; key: string } | undefined {
  if (!provider) return undefined
  const { isM3u, m3uUrl, xtreamBaseUrl, xtreamUser, xtreamPassword } = provider
  const address = (isM3u ? m3uUrl : xtreamBaseUrl) ?? ''
  const server = serverOf(address)
  const ofPlaylist = isM3u && /\/get\.php\?/i.test(address) ? accountInAddress(address) : undefined
  const [user, password] = isM3u ? [ofPlaylist?.user, ofPlaylist?.password] : [xtreamUser, xtreamPassword]
  return server && user && password ? { server, key: [server, user, password].join('\n') } : undefined
}

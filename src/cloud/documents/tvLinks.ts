import { createWithNewCode, tvPageTransfer } from '../../core/account/transferCodes'
import type { Clock } from '../../core/clock'
import { hashOfToken, newToken } from '../accounts/tokens'
import { isOver } from './codeDocuments'
import type { StoredDocument } from './documentStore'
import type { UserDocuments } from './userDocuments'

/** A page in a television's browser, which a user can link to their account. */
export interface TvLink {
  code: string
  /** Id of the user whose player has confirmed the code. */
  account?: string
}

/** What `TvLinks` needs from a document store, whether it is the service's own or another database. */
export interface LinkStore {
  get(path: string): StoredDocument | undefined | Promise<StoredDocument | undefined>
  /** Calls the listener when the document changes. */
  listen(path: string, listener: () => void): Disposable
}

/** Links pages in televisions' browsers to accounts. Each page shows a code until a user confirms it in the player. */
export class TvLinks {
  readonly #store: LinkStore
  readonly #clock: Clock

  constructor(store: LinkStore, clock: Clock) {
    this.#store = store
    this.#clock = clock
  }

  /** Creates a code for a page. Returns the page's id, "CODE.SECRET"; the secret isn't shown on the screen. */
  async start(documents: Pick<UserDocuments, 'write'>): Promise<string> {
    const secret = newToken()
    const expiresAt = new Date(this.#clock.now() + tvPageTransfer.lifeMs)
    const set = { status: 'waiting', expiresAt, page: hashOfToken(secret) }
    const code = await createWithNewCode(code => documents.write([{ path: pathOf(code), set }]))
    return `${code}.${secret}`
  }

  /** Returns undefined if the secret is wrong, or if the code or the confirmed link has expired. */
  async find(page: string): Promise<TvLink | undefined> {
    const { code, secret } = partsOf(page)
    const document = code && (await this.#store.get(pathOf(code)))
    if (!document || document.fields.page !== hashOfToken(secret) || isOver(document, this.#clock)) return
    return document.fields.status === tvPageTransfer.completed ? { code, account: document.owner } : { code }
  }

  /** Resolves when the code is confirmed or deleted, or after `withinMs` at the latest. */
  async change(page: string, withinMs: number) {
    const { code } = partsOf(page)
    if (!code) return
    let end = () => {}
    const changed = new Promise<void>(resolve => {
      end = resolve
    })
    // Listens before checking, so that no change in between is missed.
    const listening = this.#store.listen(pathOf(code), end)
    const timer = this.#clock.after(withinMs, end)
    try {
      const link = await this.find(page)
      if (link && !link.account) await changed
    } finally {
      listening[Symbol.dispose]()
      timer[Symbol.dispose]()
    }
  }
}

const pathOf = (code: string) => `${tvPageTransfer.collection}/${code}`

/** Splits a page's id, "CODE.SECRET". `code` is undefined if it isn't a valid code. */
function partsOf(page: string) {
  const [code = '', secret = ''] = page.split('.')
  return { code: /^[A-Z0-9]{6}$/.test(code) ? code : undefined, secret }
}

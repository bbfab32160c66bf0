import { createWithNewCode, tvPageTransfer } from '../../core/account/transferCodes'
import type { Clock } from '../../core/clock'
import { hashOfToken, newToken } from '../accounts/tokens'
import { isOver } from './codeDocuments'
import type { StoredDocument } from './documentStore'
import type { UserDocuments } from './userDocuments'

/** The page in a television's browser. */
export interface TvLink {
  code: string
  /** The user whose player has confirmed it. */
  account?: string
}

/** Documents stored here or elsewhere. */
export interface LinkStore {
  get(path: string): StoredDocument | undefined | Promise<StoredDocument | undefined>
  /** Calls the listener when the document changes. */
  listen(path: string, listener: () => void): Disposable
}

/** Televisions whose browser shows a code until a user confirms it with their player. */
export class TvLinks {
  readonly #store: LinkStore
  readonly #clock: Clock

  constructor(store: LinkStore, clock: Clock) {
    this.#store = store
    this.#clock = clock
  }

  /** Returns what identifies the page from now on: its code, and a secret that isn't shown on the screen. */
  async start(documents: Pick<UserDocuments, 'write'>): Promise<string> {
    const secret = newToken()
    const expiresAt = new Date(this.#clock.now() + tvPageTransfer.lifeMs)
    const set = { status: 'waiting', expiresAt, page: hashOfToken(secret) }
    const code = await createWithNewCode(code => documents.write([{ path: pathOf(code), set }]))
    return `${code}.${secret}`
  }

  /** Undefined once the code, or the link that it led to, has expired. */
  async find(page: string): Promise<TvLink | undefined> {
    const { code, secret } = partsOf(page)
    const document = code && (await this.#store.get(pathOf(code)))
    if (!document || document.fields.page !== hashOfToken(secret) || isOver(document, this.#clock)) return
    return document.fields.status === tvPageTransfer.completed ? { code, account: document.owner } : { code }
  }

  /** Resolves when the code is confirmed or deleted, or after this time at the latest. */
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

/** `code` is undefined if the page has no valid one. */
function partsOf(page: string) {
  const [code = '', secret = ''] = page.split('.')
  return { code: /^[A-Z0-9]{6}$/.test(code) ? code : undefined, secret }
}

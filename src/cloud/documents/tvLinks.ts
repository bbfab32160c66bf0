import { createWithNewCode, tvPageTransfer } from '../../core/account/transferCodes'
import type { Clock } from '../../core/clock'
import { hashOfToken, newToken } from '../accounts/tokens'
import { isOver } from './codeDocuments'
import type { StoredDocument } from './documentStore'
import type { UserDocuments } from './userDocuments'

/** The page in the browser of a television. */
export interface TvLink {
  code: string
  /** Whose player has confirmed it. */
  account?: string
}

/** Documents at hand or far away. */
export interface LinkStore {
  get(path: string): StoredDocument | undefined | Promise<StoredDocument | undefined>
  /** Tells that the document was changed. */
  listen(path: string, listener: () => void): Disposable
}

/** Televisions whose browser shows a code until somebody confirms it with his player. */
export class TvLinks {
  readonly #store: LinkStore
  readonly #clock: Clock

  constructor(store: LinkStore, clock: Clock) {
    this.#store = store
    this.#clock = clock
  }

  /** Answers what the page has to show to be known again: who reads the code off the screen doesn't know it. */
  async start(documents: Pick<UserDocuments, 'write'>): Promise<string> {
    const secret = newToken()
    const expiresAt = new Date(this.#clock.now() + tvPageTransfer.lifeMs)
    const set = { status: 'waiting', expiresAt, page: hashOfToken(secret) }
    const code = await createWithNewCode(code => documents.write([{ path: pathOf(code), set }]))
    return `${code}.${secret}`
  }

  /** Undefined once the code or what came of it has ended. */
  async find(page: string): Promise<TvLink | undefined> {
    const { code, secret } = partsOf(page)
    const document = code && (await this.#store.get(pathOf(code)))
    if (!document || document.fields.page !== hashOfToken(secret) || isOver(document, this.#clock)) return
    return document.fields.status === tvPageTransfer.completed ? { code, account: document.owner } : { code }
  }

  /** Until the code is confirmed or ends, at most so long. */
  async change(page: string, withinMs: number) {
    const { code } = partsOf(page)
    if (!code) return
    let end = () => {}
    const changed = new Promise<void>(resolve => {
      end = resolve
    })
    // Before the look, so that nothing happens unseen between the two.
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

/** Without a code when the page never got one from here. */
function partsOf(page: string) {
  const [code = '', secret = ''] = page.split('.')
  return { code: /^[A-Z0-9]{6}$/.test(code) ? code : undefined, secret }
}

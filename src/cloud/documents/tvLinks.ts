import { createWithNewCode, tvPageTransfer } from '../../core/account/transferCodes'
import type { Clock } from '../../core/clock'
import { hashOfToken, newToken } from '../accounts/tokens'
import { isOver } from './codeDocuments'
import type { DocumentStore } from './documentStore'
import type { UserDocuments } from './userDocuments'

/** The page in the browser of a television. */
export interface TvLink {
  code: string
  /** Whose player has confirmed it. */
  account?: string
}

/** Televisions whose browser shows a code until somebody confirms it with his player. */
export class TvLinks {
  readonly #store: DocumentStore
  readonly #clock: Clock

  constructor(store: DocumentStore, clock: Clock) {
    this.#store = store
    this.#clock = clock
  }

  /** Answers what the page has to show to be known again: who reads the code off the screen doesn't know it. */
  async start(documents: UserDocuments): Promise<string> {
    const secret = newToken()
    const expiresAt = new Date(this.#clock.now() + tvPageTransfer.lifeMs)
    const set = { status: 'waiting', expiresAt, page: hashOfToken(secret) }
    const code = await createWithNewCode(code => documents.write([{ path: pathOf(code), set }]))
    return `${code}.${secret}`
  }

  /** Undefined once the code or what came of it has ended. */
  find(page: string): TvLink | undefined {
    const [code = '', secret = ''] = page.split('.')
    const document = this.#store.get(pathOf(code))
    if (!document || document.fields.page !== hashOfToken(secret) || isOver(document, this.#clock)) return
    return document.fields.status === tvPageTransfer.completed ? { code, account: document.owner } : { code }
  }

  /** Until the code is confirmed or ends, at most so long. */
  async change(page: string, withinMs: number) {
    const link = this.find(page)
    if (!link || link.account) return
    await new Promise<void>(resolve => {
      const done = () => {
        listening[Symbol.dispose]()
        timer[Symbol.dispose]()
        resolve()
      }
      const listening = this.#store.listen(pathOf(link.code), done)
      const timer = this.#clock.after(withinMs, done)
    })
  }
}

const pathOf = (code: string) => `${tvPageTransfer.collection}/${code}`

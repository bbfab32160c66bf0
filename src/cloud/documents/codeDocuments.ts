import { CloudError } from '../../core/account/cloudError'
import type { Fields } from '../../core/account/documents'
import { transfers, tvPageTransfer } from '../../core/account/transferCodes'
import type { Clock } from '../../core/clock'
import type { Attempts } from '../accounts/attempts'
import { hashOfToken } from '../accounts/tokens'
import type { StoredDocument, StoredDocuments } from './documentStore'
import type { DocumentPlace } from './userDocuments'

const second = 1000
/** How long a code is valid, by collection. Only the service's clock counts, because those of devices may be wrong. */
const lives = Object.fromEntries(transfers.map(({ collection, lifeMs }) => [collection, lifeMs]))
/** How long an expired code can still be distinguished from one that never existed. */
const rememberedMs = 3600 * second
const guesses = { most: 30, withinMs: 600 * second }
/** Higher than `guesses`, because several people may share an address. */
const guessesFromAddress = { most: 120, withinMs: 600 * second }
const maxCodes = 50

/** Who asks for documents, and from where. */
export interface Asker {
  uid: string
  address: string
  /** The secret of a submitted form, which stays the same when the form is sent again. */
  form?: string
}

/**
 * Documents through which anyone who knows a short code can send something to the user who created the code. Only that
 * user can read what was sent. Others see whether the document is still waiting, and can complete it once. The code of
 * a page in a television's browser has no user at first; it then belongs to the user who confirms it.
 */
export class CodeDocuments implements DocumentPlace {
  readonly #asker: Asker
  readonly #store: StoredDocuments
  readonly #clock: Clock
  readonly #attempts: Attempts

  constructor(asker: Asker, store: StoredDocuments, clock: Clock, attempts: Attempts) {
    this.#asker = asker
    this.#store = store
    this.#clock = clock
    this.#attempts = attempts
  }

  holds(path: string) {
    const [collection, code, ...more] = path.split('/') as [string, string]
    return Object.hasOwn(lives, collection) && /^[A-Z0-9]{6}$/.test(code) && !more.length
  }

  /**
   * Counts each access to a code that the user doesn't own as a guess, even if it creates a new code. Fails after too
   * many guesses, even if this code is right.
   */
  admit(path: string) {
    const { uid, address } = this.#asker
    if (this.#store.get(path)?.owner === uid) return
    this.#attempts.note(`code ${uid}`, guesses)
    this.#attempts.note(`code from ${address}`, guessesFromAddress)
  }

  read(path: string) {
    const document = this.#store.get(path)
    return document ? this.#visible(document) : null
  }

  set(path: string, fields: Fields) {
    const known = this.#store.get(path)
    const { uid: owner } = this.#asker
    if (known && !this.#isOver(known)) {
      throw new CloudError('documents', 'already-exists', 'The code is already in use')
    }
    if (known?.owner !== owner && this.#store.countOfEnding(owner) >= maxCodes) {
      throw new CloudError('documents', 'resource-exhausted', 'There are too many codes')
    }
    this.#store.put({ path, owner, fields, endsAt: this.#endOfLife(path) + rememberedMs })
  }

  update(path: string, fields: Fields) {
    const known = this.#store.get(path)
    const receipt = this.#receiptOf(path, fields)
    // The same request succeeded before, but its response was lost. The document may have been deleted since then.
    if (known?.fields.status !== 'waiting' && this.#store.get(receipt)) return
    if (!known) throw new CloudError('documents', 'not-found', 'There is no such code')
    if (known.fields.status !== 'waiting') {
      throw new CloudError('documents', 'failed-precondition', 'The code has already been used')
    }
    if (this.#isOver(known)) throw new CloudError('documents', 'deadline-exceeded', 'The code has expired')
    // The document may now contain a key or a password, so it is deleted as soon as it expires, not an hour later. Its
    // lifetime starts again, because the waiting device may have lost its connection.
    const endsAt = this.#endOfLife(path)
    this.#store.put({
      ...known,
      owner: this.#ownerOnceUsed(known),
      fields: { ...known.fields, ...fields },
      endsAt,
    })
    this.#store.put({ path: receipt, owner: '', fields: {}, endsAt })
  }

  delete(path: string) {
    const known = this.#store.get(path)
    if (known && known.owner !== this.#asker.uid) {
      throw new CloudError('documents', 'permission-denied', 'Only the creator of a code can delete it')
    }
    this.#store.delete(path)
  }

  /**
   * Path of the receipt by which a retried request is recognised as already successful. The receipt remains after the
   * document is deleted. Its hash doesn't reveal what was sent: lists are hashed together with the random secret of
   * their form, and keys are too long to guess.
   */
  #receiptOf(path: string, fields: Fields) {
    const { uid, form = uid } = this.#asker
    const given = Object.entries(fields).filter(([, value]) => !(value instanceof Date))
    return `receipts/${hashOfToken(JSON.stringify([path, form, given]))}`
  }

  #visible(document: StoredDocument): Fields {
    const { owner, fields } = document
    const { status: stored = null, expiresAt } = fields
    const status = this.#isOver(document) ? 'expired' : stored
    if (owner === this.#asker.uid) return { ...fields, status }
    return expiresAt === undefined ? { status } : { status, expiresAt }
  }

  /**
   * Returns the document's owner after this user has completed it. That is still the user who created the code, unless
   * the code links a page in a television's browser: then this user becomes the owner.
   */
  #ownerOnceUsed({ path, owner }: StoredDocument) {
    return path.startsWith(`${tvPageTransfer.collection}/`) ? this.#asker.uid : owner
  }

  #endOfLife(path: string) {
    return this.#clock.now() + lives[path.split('/')[0]!]!
  }

  #isOver(document: StoredDocument) {
    return isOver(document, this.#clock)
  }
}

/** Whether the code expired without being used. */
export const isOver = ({ fields, endsAt }: StoredDocument, clock: Clock): boolean =>
  fields.status === 'waiting' && clock.now() >= endsAt! - rememberedMs

import { CloudError } from '../../core/account/cloudError'
import type { Fields } from '../../core/account/documents'
import type { Clock } from '../../core/clock'
import type { Attempts } from '../accounts/attempts'
import type { DocumentStore, StoredDocument } from './documentStore'
import type { DocumentPlace } from './userDocuments'

const second = 1000
/** How long a code can be used, by the service's clock: those of the devices may be wrong. */
const lives: Record<string, number> = {
  pairing_sessions: 600 * second,
  link_codes: 600 * second,
  ai_key_transfer: 180 * second,
}
/** A code that came too late is still told from one that never was. */
const rememberedMs = 3600 * second
const guesses = { most: 30, withinMs: 600 * second }
/** Several people may sit behind one address. */
const guessesFromAddress = { most: 120, withinMs: 600 * second }
const maxCodes = 50

/** Who asks for documents, and from where. */
export interface Asker {
  uid: string
  address: string
}

/**
 * Documents that hand something over to whoever knows their code. One user creates the document and gets what others
 * put in; they see only whether it still waits, and can complete it once.
 */
export class CodeDocuments implements DocumentPlace {
  readonly #asker: Asker
  readonly #store: DocumentStore
  readonly #clock: Clock
  readonly #attempts: Attempts

  constructor(asker: Asker, store: DocumentStore, clock: Clock, attempts: Attempts) {
    this.#asker = asker
    this.#store = store
    this.#clock = clock
    this.#attempts = attempts
  }

  holds(path: string) {
    const [collection, code, ...more] = path.split('/') as [string, string]
    return Object.hasOwn(lives, collection) && /^[A-Z0-9]{6}$/.test(code) && !more.length
  }

  /** Whether a code was right is told only to those who may still guess. */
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
    if (known && known.owner !== owner && this.#isUsable(known)) {
      throw new CloudError('documents', 'already-exists', 'The code is taken')
    }
    if (known?.owner !== owner && this.#store.countOfEnding(owner) >= maxCodes) {
      throw new CloudError('documents', 'resource-exhausted', 'There are too many codes')
    }
    const life = lives[path.split('/')[0]!]!
    this.#store.put({ path, owner, fields, endsAt: this.#clock.now() + life + rememberedMs })
  }

  update(path: string, fields: Fields) {
    const known = this.#store.get(path)
    if (!known) throw new CloudError('documents', 'not-found', 'There is no such code')
    if (!this.#isUsable(known) || known.fields.status !== 'waiting') {
      throw new CloudError('documents', 'failed-precondition', 'The code was used or has expired')
    }
    this.#store.put({ ...known, fields: { ...known.fields, ...fields } })
  }

  delete(path: string) {
    const known = this.#store.get(path)
    if (known && known.owner !== this.#asker.uid) {
      throw new CloudError('documents', 'permission-denied', 'Only who created the code can delete it')
    }
    this.#store.delete(path)
  }

  #visible({ owner, fields }: StoredDocument): Fields {
    if (owner === this.#asker.uid) return fields
    const { status = null, expiresAt } = fields
    return expiresAt === undefined ? { status } : { status, expiresAt }
  }

  #isUsable({ endsAt }: StoredDocument) {
    return this.#clock.now() < endsAt! - rememberedMs
  }
}

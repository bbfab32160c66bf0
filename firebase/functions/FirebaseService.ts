import { checkRecentSignIn } from '../../src/cloud/accounts/sessions'
import { type Asker, CodeDocuments } from '../../src/cloud/documents/codeDocuments'
import { readFields, writeFields } from '../../src/cloud/documents/fields'
import { OwnDocuments } from '../../src/cloud/documents/ownDocuments'
import { type LinkStore, TvLinks } from '../../src/cloud/documents/tvLinks'
import { type DocumentPlace, UserDocuments } from '../../src/cloud/documents/userDocuments'
import { functions } from '../../src/cloud/functions/functions'
import type { LinkService } from '../../src/cloud/pages/LinkService'
import { CloudError } from '../../src/core/account/cloudError'
import type { DocumentWrite, Fields } from '../../src/core/account/documents'
import { transfers } from '../../src/core/account/transferCodes'
import type { Clock } from '../../src/core/clock'
import { type Firestore, type Snapshot, transact } from './transact'

/** The signed-in user who calls a function, as verified by Firebase. */
export interface Caller extends Asker {
  signedInAt: number
}

/** The part of Firebase's account client that is used here. */
export interface Accounts {
  deleteUser(uid: string): Promise<void>
}

/**
 * How long after an account's deletion its documents are deleted once more: running devices can still write as its user
 * for up to an hour, until their tokens expire.
 */
const tokenLifeMs = 65 * 60_000
const deletedUsers = 'deleted_users'

/** The cloud service with its documents in Firestore. Handles all access that security rules can't check. */
export class FirebaseService implements LinkService {
  readonly tvLinks: TvLinks
  readonly #db: Firestore
  readonly #accounts: Accounts
  readonly #clock: Clock
  readonly #pages: string

  /** `pages` is the public address of the link pages. */
  constructor(db: Firestore, accounts: Accounts, clock: Clock, pages: string) {
    this.#db = db
    this.#accounts = accounts
    this.#clock = clock
    this.#pages = pages
    this.tvLinks = new TvLinks(this.#linkStore(), clock)
  }

  async pagesAddress() {
    return this.#pages
  }

  async call(name: string, payload: unknown, { uid }: Caller) {
    return functions[name]!(payload, {
      uid,
      transaction: action =>
        transact(this.#db, this.#clock, ({ documents }) => action(new OwnDocuments(uid, documents))),
      noteAttempt: (what, limit) =>
        transact(this.#db, this.#clock, ({ attempts }) => attempts.note(what, limit)),
    })
  }

  /**
   * Reads or writes documents that involve several users, such as codes. Fields are sent as the JSON text that
   * `writeFields` returns, which preserves dates.
   */
  async documents(question: unknown, asker: Asker): Promise<string | null> {
    const { read, update, fields, write } = (question ?? {}) as Record<string, unknown>
    const documents = this.#documentsFor(asker, true)
    if (typeof read === 'string') {
      const found = await documents.read(read)
      return found && writeFields(found)
    }
    if (typeof update === 'string') await documents.update(update, given(fields))
    else if (Array.isArray(write)) {
      const writes = write.map(one => ('set' in Object(one) ? { ...one, set: given(one.set) } : one))
      await documents.write(writes as DocumentWrite[])
    } else throw invalid()
    return null
  }

  codesFrom(address: string, form?: string) {
    return this.#documentsFor({ uid: `page at ${address}`, address, form }, false)
  }

  addDocument(path: string, fields: Fields) {
    const [, uid = ''] = path.split('/')
    return transact(this.#db, this.#clock, ({ documents }) =>
      new OwnDocuments(uid, documents).set(path, fields, false),
    )
  }

  /**
   * Deletes the user's profile with all documents below it, then their codes, and then the account. The account comes
   * last, so that a failed deletion can be retried.
   */
  async deleteUser({ uid, signedInAt }: Caller) {
    checkRecentSignIn(signedInAt, this.#clock)
    await this.#db.recursiveDelete(this.#db.doc(`users/${uid}`))
    await this.#deleteCodes('_owner', '==', uid)
    // Records the deletion for `sweep` first: if this fails, the account still exists and the user can retry.
    const path = `${deletedUsers}/${uid}`
    const endsAt = this.#clock.now() + tokenLifeMs
    await transact(this.#db, this.#clock, ({ documents }) =>
      documents.put({ path, owner: '', fields: {}, endsAt }),
    )
    try {
      await this.#accounts.deleteUser(uid)
    } catch (error) {
      // The account still exists, so `sweep` must not delete what its user writes from now on.
      await this.#db.recursiveDelete(this.#db.doc(path))
      throw error
    }
  }

  /** Deletes expired codes, which can hold a key or password, and anything written after its user was deleted. */
  async sweep() {
    const now = new Date(this.#clock.now())
    await this.#deleteCodes('_endsAt', '<=', now)
    const { docs } = await this.#db.collection(deletedUsers).where('_endsAt', '<=', now).get()
    for (const { ref } of docs) {
      await this.#db.recursiveDelete(this.#db.doc(ref.path.replace(deletedUsers, 'users')))
      await this.#db.recursiveDelete(ref)
    }
  }

  #linkStore(): LinkStore {
    return {
      get: path => transact(this.#db, this.#clock, ({ documents }) => documents.get(path)),
      listen: (path, tell) => {
        // The first snapshot shows the current state rather than a change, so this ignores a code that is still
        // waiting.
        const hear = (document: Snapshot) => document.data()?.status !== 'waiting' && tell()
        const end = this.#db.doc(path).onSnapshot(hear, tell)
        return { [Symbol.dispose]: end }
      },
    }
  }

  /** Applies the same access rules as `CloudService`, with each request in a transaction. */
  #documentsFor(asker: Asker, hasOwn: boolean): Pick<UserDocuments, 'read' | 'write' | 'update'> {
    const decide = <T>(ask: (reachable: UserDocuments) => Promise<T>) =>
      transact(this.#db, this.#clock, ({ documents, attempts }) => {
        const places: DocumentPlace[] = [new CodeDocuments(asker, documents, this.#clock, attempts)]
        if (hasOwn) places.push(new OwnDocuments(asker.uid, documents))
        return ask(new UserDocuments(documents, this.#clock, places))
      })
    return {
      read: path => decide(reachable => reachable.read(path)),
      write: writes => decide(reachable => reachable.write(writes)),
      update: (path, fields) => decide(reachable => reachable.update(path, fields)),
    }
  }

  async #deleteCodes(field: string, comparison: '==' | '<=', value: unknown) {
    for (const { collection } of transfers) {
      const { docs } = await this.#db.collection(collection).where(field, comparison, value).get()
      await Promise.all(docs.map(({ ref }) => this.#db.recursiveDelete(ref)))
    }
  }
}

function given(text: unknown): Fields {
  try {
    return readFields(text as string)
  } catch {
    throw invalid()
  }
}

const invalid = () => new CloudError('documents', 'invalid-argument', 'Invalid document request')

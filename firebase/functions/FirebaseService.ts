import { checkRecentSignIn } from '../../src/cloud/accounts/sessions'
import { CodeDocuments } from '../../src/cloud/documents/codeDocuments'
import { readFields, writeFields } from '../../src/cloud/documents/fields'
import { OwnDocuments } from '../../src/cloud/documents/ownDocuments'
import { type DocumentPlace, UserDocuments } from '../../src/cloud/documents/userDocuments'
import { functions } from '../../src/cloud/functions/functions'
import { CloudError } from '../../src/core/account/cloudError'
import type { DocumentWrite } from '../../src/core/account/documents'
import { transfers } from '../../src/core/account/transferCodes'
import type { Clock } from '../../src/core/clock'
import { type Firestore, transact } from './transact'

/** Who asks, as the sign-in vouches for him. */
export interface Caller {
  uid: string
  signedInAt: number
  address: string
}

/** What of the service's client for accounts is used here. */
export interface Accounts {
  deleteUser(uid: string): Promise<void>
}

/** The cloud service with its documents in Firestore: what rules there can't decide. */
export class FirebaseService {
  readonly #db: Firestore
  readonly #accounts: Accounts
  readonly #clock: Clock

  constructor(db: Firestore, accounts: Accounts, clock: Clock) {
    this.#db = db
    this.#accounts = accounts
    this.#clock = clock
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

  /** Documents that several users have a part in. Fields travel as text, because times have to survive. */
  async documents(question: unknown, { uid, address }: Caller): Promise<string | null> {
    const { read, update, fields, write } = (question ?? {}) as Record<string, unknown>
    const given = (text: unknown) => {
      try {
        return readFields(text as string)
      } catch {
        throw invalid()
      }
    }
    return transact(this.#db, this.#clock, async ({ documents, attempts }) => {
      const places: DocumentPlace[] = [
        new OwnDocuments(uid, documents),
        new CodeDocuments({ uid, address }, documents, this.#clock, attempts),
      ]
      const reachable = new UserDocuments(documents, this.#clock, places)
      if (typeof read === 'string') {
        const found = await reachable.read(read)
        return found && writeFields(found)
      }
      if (typeof update === 'string') await reachable.update(update, given(fields))
      else if (Array.isArray(write)) {
        const writes = write.map(one => ('set' in Object(one) ? { ...one, set: given(one.set) } : one))
        await reachable.write(writes as DocumentWrite[])
      } else throw invalid()
      return null
    })
  }

  /** Documents below the profile don't go with it by themselves. The account goes last: so this can be tried again. */
  async deleteUser({ uid, signedInAt }: Caller) {
    checkRecentSignIn(signedInAt, this.#clock)
    await this.#db.recursiveDelete(this.#db.doc(`users/${uid}`))
    await this.#deleteCodes('_owner', '==', uid)
    await this.#accounts.deleteUser(uid)
  }

  /** Codes can hold a key or a password, so they go when their time is over. */
  sweep() {
    return this.#deleteCodes('_endsAt', '<=', new Date(this.#clock.now()))
  }

  async #deleteCodes(field: string, comparison: '==' | '<=', value: unknown) {
    for (const { collection } of transfers) {
      const { docs } = await this.#db.collection(collection).where(field, comparison, value).get()
      await Promise.all(docs.map(({ ref }) => this.#db.recursiveDelete(ref)))
    }
  }
}

const invalid = () => new CloudError('documents', 'invalid-argument', 'This is no question about documents')

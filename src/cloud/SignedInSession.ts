import { RpcTarget } from 'capnweb'
import { CloudError } from '../core/account/cloudError'
import type { DocumentWrite, Fields } from '../core/account/documents'
import { relay, Subscription } from '../core/listeners'
import { checkRecentSignIn, type Session } from './accounts/sessions'
import { sessionEndedError, type UserSession } from './api'
import type { CloudService } from './CloudService'
import { functions } from './functions/functions'

/** Far more than a player needs: it only listens to the one code that it shows. */
const maxListeners = 50

/** Acts for one signed-in user while their session is valid, so calls don't have to name the user. */
export class SignedInSession extends RpcTarget implements UserSession {
  readonly #service: CloudService
  readonly #tokenHash: string
  readonly #clientAddress: string
  #listeners = 0

  constructor(service: CloudService, { tokenHash }: Session, clientAddress: string) {
    super()
    this.#service = service
    this.#tokenHash = tokenHash
    this.#clientAddress = clientAddress
  }

  /** Looked up again for each call, because the session may have been ended from another device. */
  get #session(): Session {
    const session = this.#service.sessions.find(this.#tokenHash)
    if (!session) throw sessionEndedError()
    return session
  }

  get #documents() {
    return this.#service.documentsFor({ uid: this.#session.uid, address: this.#clientAddress })
  }

  async read(path: string) {
    return this.#documents.read(path)
  }

  async write(writes: DocumentWrite[]) {
    return this.#documents.write(writes)
  }

  async update(path: string, fields: Fields) {
    return this.#documents.update(path, fields)
  }

  async findWithNull(collection: string, field: string) {
    return this.#documents.findWithNull(collection, field)
  }

  async listen(path: string, listener: (fields: Fields | null) => void) {
    if (this.#listeners >= maxListeners) {
      throw new CloudError('documents', 'resource-exhausted', 'This device listens to too many documents')
    }
    const { sessions } = this.#service
    return relay(listener, tell => {
      const listening = this.#documents.listen(path, fields => {
        if (sessions.find(this.#tokenHash)) tell(fields)
      })
      this.#listeners++
      return new Subscription(() => {
        this.#listeners--
        listening[Symbol.dispose]()
      })
    })
  }

  async call(name: string, payload: unknown) {
    const { uid } = this.#session
    const called = Object.hasOwn(functions, name) ? functions[name] : undefined
    if (!called) throw new CloudError('functions', 'not-found', 'There is no such function')
    const { documents, attempts } = this.#service
    return called(payload, {
      uid,
      transaction: async action => documents.transaction(() => action(this.#service.ownDocuments(uid))),
      noteAttempt: async (what, limit) => attempts.note(what, limit),
    })
  }

  async signOut() {
    this.#service.sessions.end(this.#tokenHash)
  }

  async deleteUser() {
    const { uid, signedInAt } = this.#session
    checkRecentSignIn(signedInAt, this.#service.clock)
    this.#service.deleteUser(uid)
  }
}

import { dirname } from 'node:path'
import type Database from 'better-sqlite3'
import type { Fields } from '../core/account/documents'
import { type Clock, systemClock } from '../core/clock'
import { Attempts } from './accounts/attempts'
import { type IdentityProvider, IdTokens } from './accounts/identity'
import { PasswordResets } from './accounts/passwordResets'
import { type PasswordCost, PasswordHashes } from './accounts/passwords'
import { Sessions } from './accounts/sessions'
import { Users } from './accounts/users'
import { claimFolder } from './claimFolder'
import { openDatabase } from './database'
import { type Asker, CodeDocuments } from './documents/codeDocuments'
import { DocumentStore } from './documents/documentStore'
import { OwnDocuments } from './documents/ownDocuments'
import { TvLinks } from './documents/tvLinks'
import { UserDocuments } from './documents/userDocuments'
import type { LinkService } from './pages/LinkService'

export interface CloudServiceOptions {
  /** Path of the SQLite database, or ":memory:". */
  file: string
  /** Lets users sign in with an account from this provider, such as Google. */
  identityProvider?: IdentityProvider
  /** Returns the base URL of the service's pages, such as "http://host:8787". Only called when a link is needed. */
  pagesAddress(): Promise<string>
  passwordCost?: PasswordCost
  /** How long a session lasts after its last use, 90 days by default. Use `Infinity` where the clock may be wrong. */
  sessionLifeMs?: number
  clock?: Clock
}

const usualSessionLifeMs = 90 * 24 * 60 * 60_000
const sweepEveryMs = 60_000

/** The cloud service: accounts and documents in one SQLite file. */
export class CloudService implements LinkService {
  readonly db: Database.Database
  readonly clock: Clock
  readonly attempts: Attempts
  /** "UID ADDRESS" for each address from which a user has signed in or resumed a session since the service started. */
  readonly knownPlaces = new Set<string>()
  readonly users: Users
  readonly sessions: Sessions
  readonly passwordResets: PasswordResets
  readonly documents: DocumentStore
  readonly tvLinks: TvLinks
  readonly idTokens?: IdTokens
  readonly pagesAddress: () => Promise<string>
  readonly #sweeping: Disposable
  readonly #claim?: Disposable

  constructor(options: CloudServiceOptions) {
    const { file, identityProvider, pagesAddress, passwordCost } = options
    const { clock = systemClock, sessionLifeMs = usualSessionLifeMs } = options
    this.#claim = file === ':memory:' ? undefined : claimFolder(dirname(file))
    this.db = openDatabase(file)
    this.clock = clock
    this.attempts = new Attempts(clock)
    this.users = new Users(this.db, clock, new PasswordHashes(passwordCost))
    this.sessions = new Sessions(this.db, clock, sessionLifeMs)
    this.passwordResets = new PasswordResets(this.db, clock, this.users, this.sessions, this.attempts)
    this.documents = new DocumentStore(this.db, clock)
    this.tvLinks = new TvLinks(this.documents, clock)
    this.idTokens = identityProvider && new IdTokens(identityProvider)
    this.pagesAddress = pagesAddress
    this.documents.sweep()
    this.#sweeping = clock.every(sweepEveryMs, () => this.documents.sweep())
  }

  ownDocuments(uid: string) {
    return new OwnDocuments(uid, this.documents)
  }

  documentsFor(asker: Asker) {
    return new UserDocuments(this.documents, this.clock, [
      this.ownDocuments(asker.uid),
      this.#codesFor(asker),
    ])
  }

  /** Lets the web pages use codes without a signed-in user: anyone who knows a code may use it. */
  codesFrom(address: string, form?: string) {
    const asker = { uid: `page at ${address}`, address, form }
    return new UserDocuments(this.documents, this.clock, [this.#codesFor(asker)])
  }

  async addDocument(path: string, fields: Fields) {
    const [, uid = ''] = path.split('/')
    this.documents.transaction(() => this.ownDocuments(uid).set(path, fields, false))
  }

  #codesFor(asker: Asker) {
    return new CodeDocuments(asker, this.documents, this.clock, this.attempts)
  }

  /** Deletes the user and everything that belongs to them. */
  deleteUser(uid: string) {
    this.documents.transaction(() => {
      this.documents.deleteAllOf(uid)
      this.users.delete(uid)
    })
  }

  close() {
    this.#sweeping[Symbol.dispose]()
    this.db.close()
    this.#claim?.[Symbol.dispose]()
  }
}

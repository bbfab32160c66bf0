import { randomUUID } from 'node:crypto'
import type Database from 'better-sqlite3'
import { CloudError } from '../../core/account/cloudError'
import type { User } from '../../core/account/user'
import type { Clock } from '../../core/clock'
import type { Identity } from './identity'
import type { PasswordHashes } from './passwords'

interface StoredUser extends User {
  passwordHash: string | null
}

const maxPassword = 1000
const columns = 'uid, email, passwordHash'

/** User accounts, each with a password, an identity from an identity provider, or both. */
export class Users {
  readonly #db: Database.Database
  readonly #clock: Clock
  readonly #hashes: PasswordHashes

  constructor(db: Database.Database, clock: Clock, hashes: PasswordHashes) {
    this.#db = db
    this.#clock = clock
    this.#hashes = hashes
  }

  async create(email: string, password: string): Promise<User> {
    const address = checkedEmail(email)
    const passwordHash = await this.#hashes.hash(checkedPassword(password))
    if (this.byEmail(address)) throw new CloudError('auth', 'email-already-in-use')
    return this.#insert({ email: address, passwordHash })
  }

  async signIn(email: string, password: string): Promise<User> {
    const known = this.byEmail(checkedEmail(email))
    const isRight = await this.#hashes.isRight(String(password).slice(0, maxPassword), known?.passwordHash)
    if (!known || !isRight) throw new CloudError('auth', 'invalid-credential')
    return { uid: known.uid, email: known.email }
  }

  /** Returns the user with this identity, which must be verified already. Creates the user on first use. */
  signInAs({ id, email }: Identity): { user: User; isNewUser: boolean } {
    const known = this.#db.prepare<[string], User>('SELECT uid, email FROM User WHERE identity = ?').get(id)
    if (known) return { user: known, isNewUser: false }
    // Nothing proves that the account with this address belongs to the same person.
    if (email && this.byEmail(email)) {
      throw new CloudError('auth', 'account-exists-with-different-credential')
    }
    return { user: this.#insert({ email: email?.toLowerCase() ?? null, identity: id }), isNewUser: true }
  }

  async changePassword(uid: string, password: string) {
    const passwordHash = await this.#hashes.hash(checkedPassword(password))
    this.#db.prepare('UPDATE User SET passwordHash = ? WHERE uid = ?').run(passwordHash, uid)
  }

  byEmail(email: string): StoredUser | undefined {
    return this.#db
      .prepare<[string], StoredUser>(`SELECT ${columns} FROM User WHERE email = ?`)
      .get(email.toLowerCase())
  }

  delete(uid: string) {
    this.#db.prepare('DELETE FROM User WHERE uid = ?').run(uid)
  }

  #insert(given: { email: string | null; passwordHash?: string; identity?: string }): User {
    const uid = randomUUID().replaceAll('-', '')
    this.#db
      .prepare('INSERT INTO User (uid, email, passwordHash, identity, createdAt) VALUES (?, ?, ?, ?, ?)')
      .run(uid, given.email, given.passwordHash ?? null, given.identity ?? null, this.#clock.now())
    return { uid, email: given.email }
  }
}

/**
 * The name under which `Attempts` counts sign-ins to an account. Sign-ins from one network address are counted
 * separately, under this name followed by a space and that address.
 */
export const signInAttempts = (email: string) => `sign-in ${email}`

/** Excludes control characters: addresses are logged, and a terminal showing the log would obey them. */
const address = /^[^\s@\p{Cc}]+@[^\s@\p{Cc}]+$/u

export function checkedEmail(email: unknown): string {
  if (typeof email !== 'string' || email.length > 254 || !address.test(email)) {
    throw new CloudError('auth', 'invalid-email')
  }
  return email.toLowerCase()
}

export function checkedPassword(password: unknown): string {
  if (typeof password !== 'string' || password.length < 6 || password.length > maxPassword) {
    throw new CloudError('auth', 'weak-password')
  }
  return password
}

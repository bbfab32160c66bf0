import type Database from 'better-sqlite3'
import { CloudError } from '../../core/account/cloudError'
import type { Clock } from '../../core/clock'
import { hashOfToken, newToken } from './tokens'

export interface Session {
  tokenHash: string
  uid: string
  signedInAt: number
}

/** Later than any clock tells. */
const never = Number.MAX_SAFE_INTEGER

/** Which devices are signed in as whom. */
export class Sessions {
  readonly #db: Database.Database
  readonly #clock: Clock
  readonly #lifeMs: number

  /** Sessions end when their device hasn't come back for so long; with `Infinity` no clock ends them. */
  constructor(db: Database.Database, clock: Clock, lifeMs: number) {
    this.#db = db
    this.#clock = clock
    this.#lifeMs = lifeMs
    if (lifeMs === Infinity) db.prepare('UPDATE Session SET endsAt = ?').run(never)
  }

  /** Answers the token that only the device knows. */
  start(uid: string): string {
    const token = newToken()
    const now = this.#clock.now()
    this.#db.prepare('DELETE FROM Session WHERE endsAt <= ?').run(now)
    this.#db
      .prepare('INSERT INTO Session (tokenHash, uid, signedInAt, endsAt) VALUES (?, ?, ?, ?)')
      .run(hashOfToken(token), uid, now, this.#nextEnd)
    return token
  }

  /** Undefined when the session has ended. */
  resume(token: string): Session | undefined {
    const session = this.find(hashOfToken(token))
    if (session) {
      this.#db
        .prepare('UPDATE Session SET endsAt = ? WHERE tokenHash = ?')
        .run(this.#nextEnd, session.tokenHash)
    }
    return session
  }

  find(tokenHash: string): Session | undefined {
    return this.#db
      .prepare<[string, number], Session>(
        'SELECT tokenHash, uid, signedInAt FROM Session WHERE tokenHash = ? AND endsAt > ?',
      )
      .get(tokenHash, this.#clock.now())
  }

  get #nextEnd() {
    return Math.min(this.#clock.now() + this.#lifeMs, never)
  }

  end(tokenHash: string) {
    this.#db.prepare('DELETE FROM Session WHERE tokenHash = ?').run(tokenHash)
  }

  endAllOf(uid: string) {
    this.#db.prepare('DELETE FROM Session WHERE uid = ?').run(uid)
  }
}

const recentSignInMs = 5 * 60_000

/** Whoever finds a device that is signed in can't delete the account with it. */
export function checkRecentSignIn(signedInAt: number, clock: Clock) {
  if (clock.now() - signedInAt <= recentSignInMs) return
  throw new CloudError('auth', 'requires-recent-login', 'Vuelve a entrar para eliminar la cuenta.')
}

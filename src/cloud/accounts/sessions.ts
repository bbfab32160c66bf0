import type Database from 'better-sqlite3'
import type { Clock } from '../../core/clock'
import { hashOfToken, newToken } from './tokens'

const day = 24 * 60 * 60_000
/** Since the device last came back. */
const sessionLifeMs = 90 * day

export interface Session {
  tokenHash: string
  uid: string
  signedInAt: number
}

/** Which devices are signed in as whom. */
export class Sessions {
  readonly #db: Database.Database
  readonly #clock: Clock

  constructor(db: Database.Database, clock: Clock) {
    this.#db = db
    this.#clock = clock
  }

  /** Answers the token that only the device knows. */
  start(uid: string): string {
    const token = newToken()
    const now = this.#clock.now()
    this.#db.prepare('DELETE FROM Session WHERE endsAt <= ?').run(now)
    this.#db
      .prepare('INSERT INTO Session (tokenHash, uid, signedInAt, endsAt) VALUES (?, ?, ?, ?)')
      .run(hashOfToken(token), uid, now, now + sessionLifeMs)
    return token
  }

  /** Undefined when the session has ended. */
  resume(token: string): Session | undefined {
    const session = this.find(hashOfToken(token))
    if (session) {
      this.#db
        .prepare('UPDATE Session SET endsAt = ? WHERE tokenHash = ?')
        .run(this.#clock.now() + sessionLifeMs, session.tokenHash)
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

  end(tokenHash: string) {
    this.#db.prepare('DELETE FROM Session WHERE tokenHash = ?').run(tokenHash)
  }

  endAllOf(uid: string) {
    this.#db.prepare('DELETE FROM Session WHERE uid = ?').run(uid)
  }
}

import type Database from 'better-sqlite3'
import type { Clock } from '../../core/clock'
import type { Sessions } from './sessions'
import { hashOfToken, newToken } from './tokens'
import { checkedPassword, type Users } from './users'

const resetLifeMs = 60 * 60_000

/** Links that let their holder set a new password, once. */
export class PasswordResets {
  readonly #db: Database.Database
  readonly #clock: Clock
  readonly #users: Users
  readonly #sessions: Sessions

  constructor(db: Database.Database, clock: Clock, users: Users, sessions: Sessions) {
    this.#db = db
    this.#clock = clock
    this.#users = users
    this.#sessions = sessions
  }

  /** Answers the token for the link. */
  start(uid: string): string {
    const token = newToken()
    this.#db.prepare('DELETE FROM PasswordReset WHERE uid = ? OR endsAt <= ?').run(uid, this.#clock.now())
    this.#db
      .prepare('INSERT INTO PasswordReset (tokenHash, uid, endsAt) VALUES (?, ?, ?)')
      .run(hashOfToken(token), uid, this.#clock.now() + resetLifeMs)
    return token
  }

  isOpen(token: string): boolean {
    return this.#userOf(token) !== undefined
  }

  /** Whoever was signed in with the old password is signed out. False when the link doesn't count any more. */
  async finish(token: string, password: string): Promise<boolean> {
    checkedPassword(password)
    const uid = this.#userOf(token)
    if (!uid) return false
    this.#db.prepare('DELETE FROM PasswordReset WHERE uid = ?').run(uid)
    await this.#users.changePassword(uid, password)
    this.#sessions.endAllOf(uid)
    return true
  }

  #userOf(token: string) {
    return this.#db
      .prepare<[string, number], string>('SELECT uid FROM PasswordReset WHERE tokenHash = ? AND endsAt > ?')
      .pluck()
      .get(hashOfToken(token), this.#clock.now()) as string | undefined
  }
}

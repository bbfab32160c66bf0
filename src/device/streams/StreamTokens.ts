import { randomInt } from 'node:crypto'

const letters = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

/** Any program on this machine can reach our port, so each stream is only sent to those who have its token. */
export class StreamTokens<Subject> {
  readonly #subjects = new Map<string, Subject>()

  /** Creates a token for one player. It is valid until revoked, so the player can still seek after hours. */
  issue(subject: Subject): string {
    const token = Array.from({ length: 40 }, () => letters[randomInt(letters.length)]).join('')
    this.#subjects.set(token, subject)
    return token
  }

  subjectOf(token: string): Subject | undefined {
    return this.#subjects.get(token)
  }

  entries(): Iterable<[token: string, subject: Subject]> {
    return this.#subjects.entries()
  }

  revoke(token: string) {
    this.#subjects.delete(token)
  }
}

import { randomInt } from 'node:crypto'

const letters = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

/** Every program on this machine can reach our port: only who was given a token gets what it stands for. */
export class StreamTokens<Subject> {
  readonly #subjects = new Map<string, Subject>()

  /** For one player. It counts until it is revoked, however long the film and however late the jump. */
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

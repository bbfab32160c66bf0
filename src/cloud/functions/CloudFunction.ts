import type { AttemptLimit } from '../accounts/attempts'
import type { OwnDocuments } from '../documents/ownDocuments'

/** Runs for a signed-in user. The payload is exactly what was sent, so it has to be checked. */
export type CloudFunction = (payload: unknown, call: FunctionCall) => Promise<unknown>

export interface FunctionCall {
  uid: string
  /** Reads and writes the calling user's documents. The action may run more than once, so it must do nothing else. */
  transaction<T>(action: (own: OwnDocuments) => T): Promise<T>
  /** Counts something that a user may only do so often; fails if the limit is exceeded. */
  noteAttempt(what: string, limit: AttemptLimit): Promise<void>
}

import type { AttemptLimit } from '../accounts/attempts'
import type { OwnDocuments } from '../documents/ownDocuments'

/** A function that signed-in users can call. It must check the payload, which can be anything. */
export type CloudFunction = (payload: unknown, call: FunctionCall) => Promise<unknown>

export interface FunctionCall {
  uid: string
  /** Reads and writes the calling user's documents. The action may run more than once, so it must do nothing else. */
  transaction<T>(action: (own: OwnDocuments) => T): Promise<T>
  /** Counts an attempt under the name `what`; fails if the limit has been reached. */
  noteAttempt(what: string, limit: AttemptLimit): Promise<void>
}

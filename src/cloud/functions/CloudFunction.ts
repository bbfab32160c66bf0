import type { AttemptLimit } from '../accounts/attempts'
import type { OwnDocuments } from '../documents/ownDocuments'

/** Runs for a signed-in user. The payload comes as it was sent: it has to be checked. */
export type CloudFunction = (payload: unknown, call: FunctionCall) => Promise<unknown>

export interface FunctionCall {
  uid: string
  /** Reads and writes documents of the user who calls. The action may run more than once, so it does nothing else. */
  transaction<T>(action: (own: OwnDocuments) => T): Promise<T>
  /** Counts what a user may do only so often; fails when it was too often. */
  noteAttempt(what: string, limit: AttemptLimit): Promise<void>
}

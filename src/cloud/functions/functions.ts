import type { Attempts } from '../accounts/attempts'
import type { OwnDocuments } from '../documents/ownDocuments'
import { geminiProxy } from './geminiProxy'
import { syncWatchProgress } from './syncWatchProgress'

export interface FunctionCall {
  uid: string
  /** Documents of the user who calls; to be written inside of `transaction`. */
  own: OwnDocuments
  transaction<T>(action: () => T): T
  /** Counts what a user may do only so often. */
  attempts: Attempts
}

/** Runs for a signed-in user. The payload comes as it was sent: it has to be checked. */
export type CloudFunction = (payload: unknown, call: FunctionCall) => Promise<unknown>

/** What devices can call by name. */
export const functions: Record<string, CloudFunction> = { geminiProxy, syncWatchProgress }

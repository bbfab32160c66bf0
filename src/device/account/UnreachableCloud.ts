/*
 * Answers as an account service that can't be reached, without trying a connection. Document
 * requests and function calls reject with "unavailable", sign-in requests with
 * "network-request-failed"; callers choose their message or fallback by these codes.
 */
import { CloudError } from '../../core/account/cloudError'
import type { CloudDocuments } from '../../core/account/documents'
import type { User } from '../../core/account/user'
import type { Cloud } from './cloud'

/**
 * Being async turns the throw into a rejected promise, so callers that only chain `.catch` handle
 * it too.
 */
const noSignIn = async () => {
  throw new CloudError('auth', 'network-request-failed')
}
const unavailable = async () => {
  throw new CloudError('documents', 'unavailable', 'The cloud is out of reach')
}

/** Nobody is signed in and nothing can be reached. */
export class UnreachableCloud implements Cloud {
  readonly documents: CloudDocuments = {
    read: unavailable,
    write: unavailable,
    update: unavailable,
    findWithNull: unavailable,
    listen: unavailable,
  }
  readonly currentUser = async () => null
  readonly signInWithEmail = noSignIn
  readonly createUser = noSignIn
  readonly signInWithIdToken = noSignIn
  readonly sendPasswordResetEmail = noSignIn
  readonly signOut = async () => {}
  readonly deleteUser = noSignIn
  readonly call = unavailable

  /**
   * Calls the listener once, before returning; no change can follow, so disposing has nothing to
   * undo.
   */
  onUserChange(listener: (user: User | null) => void) {
    listener(null)
    return { [Symbol.dispose]: () => {} }
  }
}

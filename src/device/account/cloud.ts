import type { CloudError } from '../../core/account/cloudError'
import type { CloudDocuments } from '../../core/account/documents'
import type { User } from '../../core/account/user'
import type { PasswordLinkPlace } from './api'

/**
 * What the player needs from a service for accounts and documents. To use another service, implement this. Refusals and
 * failures are `CloudError`s; without a connection, the sign-in fails with the code "network-request-failed",
 * everything else with "unavailable".
 */
export interface Cloud {
  readonly documents: CloudDocuments
  /** Where phones and televisions find the service's pages; undefined if it has none that they can open. */
  readonly pages?: string
  /** Pause between progress reports to this service; none by default. */
  readonly progressEveryMs?: number

  /** The user who last signed in on this device, known even without a connection. */
  readonly currentUser: User | null
  /** The service's reason for ending the last sign-in; null if the user signed out, or is signed in. */
  readonly farewell: CloudError | null
  /** Calls the listener with the current user, and then with each change. */
  onUserChange(listener: (user: User | null) => void): Disposable
  signInWithEmail(email: string, password: string): Promise<Credential>
  createUser(email: string, password: string): Promise<Credential>
  /** With a token issued to this player by the identity provider named in the settings. */
  signInWithIdToken(idToken: string): Promise<Credential>
  /** Returns where the link can be found. */
  sendPasswordResetEmail(email: string): Promise<PasswordLinkPlace>
  signOut(): Promise<void>
  /** Deletes the user and all documents. If it fails with "requires-recent-login", nothing was deleted. */
  deleteUser(): Promise<void>

  /** Runs one of the service's functions for the user. */
  call(name: string, payload: object, options?: { timeoutMs?: number }): Promise<unknown>

  close(): Promise<void>
}

export interface Credential {
  user: User
  isNewUser: boolean
}

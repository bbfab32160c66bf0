import type { CloudError } from '../../core/account/cloudError'
import type { CloudDocuments } from '../../core/account/documents'
import type { User } from '../../core/account/user'
import type { PasswordLinkPlace } from './api'

/**
 * What the player needs from a service for accounts and documents. To use another service, implement this interface.
 * Refusals and failures are `CloudError`s. Without a connection, requests about the account fail with the code
 * "network-request-failed", all others with "unavailable".
 */
export interface Cloud {
  readonly documents: CloudDocuments
  /** Where phones and televisions find the service's pages; undefined if it has none that they can open. */
  readonly pages?: string
  /** Pause between reports of watch progress to this service; none by default. */
  readonly progressEveryMs?: number

  /** The signed-in user, known even without a connection; null if nobody is signed in. */
  readonly currentUser: User | null
  /** The service's reason for ending the last sign-in; null if the user signed out, or is signed in. */
  readonly farewell: CloudError | null
  /** Calls the listener with the current user and after each change. */
  onUserChange(listener: (user: User | null) => void): Disposable
  signInWithEmail(email: string, password: string): Promise<Credential>
  createUser(email: string, password: string): Promise<Credential>
  /** Signs in with a token that the configured identity provider has issued to this player. */
  signInWithIdToken(idToken: string): Promise<Credential>
  /** Requests a link for a new password, and returns where the user can find it. */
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

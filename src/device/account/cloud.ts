import type { CloudError } from '../../core/account/cloudError'
import type { CloudDocuments } from '../../core/account/documents'
import type { User } from '../../core/account/user'
import type { PasswordLinkPlace } from './api'

/**
 * What the player asks of a service for accounts and documents. One class that implements this connects it to another
 * service. Refusals and failures are `CloudError`s; without a connection the sign-in fails with the code
 * "network-request-failed", everything else with "unavailable".
 */
export interface Cloud {
  readonly documents: CloudDocuments
  /** Where phones and televisions find the service's pages; undefined when it has none that they could open. */
  readonly pages?: string
  /** How often it wants to hear what is being watched; at once without it. */
  readonly progressEveryMs?: number

  /** The user of the last sign-in on this device, known without a connection. */
  readonly currentUser: User | null
  /** What the service said when it ended the last sign-in; null when the user left by himself, or is in. */
  readonly farewell: CloudError | null
  /** Tells the current user first and then each change. */
  onUserChange(listener: (user: User | null) => void): Disposable
  signInWithEmail(email: string, password: string): Promise<Credential>
  createUser(email: string, password: string): Promise<Credential>
  /** With a token that the provider named in the settings gave to this player. */
  signInWithIdToken(idToken: string): Promise<Credential>
  /** Answers where its link is found. */
  sendPasswordResetEmail(email: string): Promise<PasswordLinkPlace>
  signOut(): Promise<void>
  /** Deletes the user with all documents; with the code "requires-recent-login" nothing. */
  deleteUser(): Promise<void>

  /** Runs one of the service's functions for the user. */
  call(name: string, payload: object, options?: { timeoutMs?: number }): Promise<unknown>

  close(): Promise<void>
}

export interface Credential {
  user: User
  isNewUser: boolean
}

import { CloudError } from '../core/account/cloudError'
import type { CloudDocuments } from '../core/account/documents'
import type { User } from '../core/account/user'

/** Available to anyone who can reach the service. Refusals are `CloudError`s of the service "auth". */
export interface CloudApi {
  createUser(email: string, password: string): Promise<SignIn>
  signInWithEmail(email: string, password: string): Promise<SignIn>
  /** With a token from the identity provider that the service trusts. */
  signInWithIdToken(idToken: string): Promise<SignIn>
  /** The service writes the link to its log, where the person who runs it can find it. */
  sendPasswordReset(email: string): Promise<void>
  /** Returns the session of an earlier sign-in; fails with `sessionEnded` if that is no longer valid. */
  resume(token: string): Promise<UserSession>
}

export const sessionEnded = 'session-ended'

export const sessionEndedError = () =>
  new CloudError('auth', sessionEnded, 'Tu sesión ha terminado. Vuelve a entrar.')

export interface SignIn {
  user: User
  isNewUser: boolean
  /** Lets the device return as this user until the session ends. */
  token: string
}

/** Acts for one user, and can't reach anything that belongs to others. */
export interface UserSession extends CloudDocuments {
  call(name: string, payload: unknown): Promise<unknown>
  signOut(): Promise<void>
  /**
   * Deletes the user and all documents. Without a sign-in in the last 5 minutes, fails with "requires-recent-login".
   */
  deleteUser(): Promise<void>
}

import { CloudError } from '../core/account/cloudError'
import type { CloudDocuments } from '../core/account/documents'
import type { User } from '../core/account/user'

/** What anybody may ask who reaches the service. Refusals are `CloudError`s of the service "auth". */
export interface CloudApi {
  createUser(email: string, password: string): Promise<SignIn>
  signInWithEmail(email: string, password: string): Promise<SignIn>
  /** With a token of the identity provider that the service trusts. */
  signInWithIdToken(idToken: string): Promise<SignIn>
  /** The service writes the link to its log, where the person who runs it finds it. */
  sendPasswordReset(email: string): Promise<void>
  /** What the user of an earlier sign-in may do; fails with `sessionEnded` when it doesn't count any more. */
  resume(token: string): Promise<UserSession>
}

export const sessionEnded = 'session-ended'

export const sessionEndedError = () =>
  new CloudError('auth', sessionEnded, 'Tu sesión ha terminado. Vuelve a entrar.')

export interface SignIn {
  user: User
  isNewUser: boolean
  /** Lets the device come back as this user, until the session ends. */
  token: string
}

/** Acts for one user and can reach nothing of anybody else. */
export interface UserSession extends CloudDocuments {
  call(name: string, payload: unknown): Promise<unknown>
  signOut(): Promise<void>
  /** Deletes the user with all documents. Needs a sign-in of the last minutes, else "requires-recent-login". */
  deleteUser(): Promise<void>
}

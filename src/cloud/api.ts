import { CloudError } from '../core/account/cloudError'
import type { CloudDocuments } from '../core/account/documents'
import type { User } from '../core/account/user'

/** What can be called without signing in. Refused requests fail with a `CloudError` whose `service` is "auth". */
export interface CloudApi {
  createUser(email: string, password: string): Promise<SignIn>
  signInWithEmail(email: string, password: string): Promise<SignIn>
  /** `idToken` must come from the identity provider that the service is configured with. */
  signInWithIdToken(idToken: string): Promise<SignIn>
  /**
   * Creates a link for setting a new password and writes it to the service's log. Whoever runs the service has to pass
   * it on to the user.
   */
  sendPasswordReset(email: string): Promise<void>
  /** Returns the session that a sign-in has started. Fails with `sessionEnded` if the session is no longer valid. */
  resume(token: string): Promise<UserSession>
}

export const sessionEnded = 'session-ended'

export const sessionEndedError = () =>
  new CloudError('auth', sessionEnded, 'Tu sesión ha terminado. Vuelve a entrar.')

export interface SignIn {
  user: User
  isNewUser: boolean
  /** For `resume`, which accepts the token until the session ends. */
  token: string
}

/** What a signed-in user can call. Documents of other users can only be reached by a code. */
export interface UserSession extends CloudDocuments {
  call(name: string, payload: unknown): Promise<unknown>
  signOut(): Promise<void>
  /** Deletes the user and their documents. Fails with "requires-recent-login" if the sign-in was over 5 minutes ago. */
  deleteUser(): Promise<void>
}

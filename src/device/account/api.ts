import type { User } from '../../core/account/user'
import type { IptvProvider } from '../../core/catalog'

/**
 * The user's account. A refused sign-in, registration or reset fails with an error that `isAuthError` knows and
 * `authErrorMessage` puts into words, both in `core/account`.
 */
export interface AccountApi extends AuthService, ResponsibleUseRecord, WebCreatedProviders {
  readonly handOvers: HandOversApi
}

export interface AuthService {
  /** Known at once, also without the cloud. */
  currentUser(): Promise<User | null>
  /** Why the last user was signed out without having asked for it, in words for him; null otherwise. */
  farewell(): Promise<string | null>
  /** Tells the current user first and then each change: sign-in, sign-out, deletion, a session that has ended. */
  onUserChange(listener: (user: User | null) => void): Promise<Disposable>
  signInWithEmail(email: string, password: string): Promise<User>
  /** The device's id (`DeviceProfile.id`) is noted in the new user's profile. */
  registerWithEmail(email: string, password: string, deviceId: string): Promise<User>
  /** Answers where the link for a new password is found: not every service sends mail. */
  sendPasswordResetEmail(email: string): Promise<PasswordLinkPlace>
  /** Whether the user can sign in with an account there: not without a client for it. */
  hasGoogleSignIn(): Promise<boolean>
  /**
   * Null when the user turned back. `showPicker` opens the address of the account picker in a window of the browser
   * and resolves when that window is closed; it closes by itself after the choice. Failures other than refusals are
   * put into words by `googleSignInErrorMessage`.
   */
  signInWithGoogle(deviceId: string, showPicker: (address: string) => Promise<void>): Promise<User | null>
  signOut(): Promise<void>
  /** With the code "requires-recent-login" nothing was deleted. */
  deleteAccount(): Promise<void>
}

/** In a mail; in the terminal where this player runs, or the service that several players share. */
export type PasswordLinkPlace = 'mail' | 'thisTerminal' | 'serviceTerminal'

/** Who accepted the declaration of responsible use, kept on the device and copied to the user's cloud profile. */
export interface ResponsibleUseRecord {
  isResponsibleUseAccepted(uid: string): Promise<boolean>
  /** Resolves when the device has noted it; the cloud learns of it when it can. */
  acceptResponsibleUse(email: string | null, uid: string): Promise<void>
  /** True when the cloud knows. Asks it at most every 30 s unless forced; never fails. */
  syncResponsibleUseToCloud(email: string | null, uid: string, force?: boolean): Promise<boolean>
}

export interface WebCreatedProviders {
  /**
   * Stores lists that the user created on the linking web page; answers how many. Fails only while the service
   * doesn't answer.
   */
  importWebCreatedProviders(): Promise<number>
}

/**
 * Lists and keys that go from one device to another by a code. Who receives shows the code, until the subscription ends
 * or its window closes; a new subscription brings a new one. What has arrived by then is kept, and told all the same.
 */
export interface HandOversApi {
  /** Whether other devices can use the same service; codes lead nowhere otherwise. */
  isServiceShared(): Promise<boolean>
  /** For the form that "/vincular" shows. The list is stored and still has to be imported. */
  receiveList(listener: (state: CodeState<IptvProvider>) => void): Promise<Disposable>
  /** For `sendAiKey` of another device. Searches use the key from then on. */
  receiveAiKey(listener: (state: CodeState<true>) => void): Promise<Disposable>
  /** For the page "/tv" in the browser of a television. Both this and `sendAiKey` fail with a reason for the user. */
  confirmTv(code: string): Promise<ClaimAnswer>
  sendAiKey(code: string): Promise<ClaimAnswer | 'noKey'>
}

/** How far a code is that this device shows. */
export type CodeState<Received> =
  | { phase: 'waiting'; code: string; secondsLeft: number }
  | { phase: 'arriving' }
  | { phase: 'received'; received: Received }
  | { phase: 'expired' }
  /** Nobody is signed in, there is no code, or what arrived could not be kept. */
  | { phase: 'failed'; step: 'user' | 'code' | 'keeping'; reason: string }

export type ClaimAnswer = 'done' | 'unknown' | 'used' | 'expired'

import type { User } from '../../core/account/user'
import type { IptvProvider } from '../../core/catalog'

/**
 * The user's account. A refused sign-in, registration or reset fails with an error that `isAuthError` recognises and
 * for which `authErrorMessage` has a message, both in `core/account`.
 */
export interface AccountApi extends AuthService, ResponsibleUseRecord, WebCreatedProviders {
  readonly handOvers: HandOversApi
}

export interface AuthService {
  /** Available immediately, even without the cloud. */
  currentUser(): Promise<User | null>
  /** A message for the last user if they were signed out involuntarily; null otherwise. */
  farewell(): Promise<string | null>
  /** Calls the listener with the current user and after each change: sign-in, sign-out, deletion, expired session. */
  onUserChange(listener: (user: User | null) => void): Promise<Disposable>
  signInWithEmail(email: string, password: string): Promise<User>
  /** The device's id (`DeviceProfile.id`) is stored in the new user's profile. */
  registerWithEmail(email: string, password: string, deviceId: string): Promise<User>
  /** Returns where to find the link for a new password: not every service sends mail. */
  sendPasswordResetEmail(email: string): Promise<PasswordLinkPlace>
  /** Whether Google sign-in is available, which needs an OAuth client. */
  hasGoogleSignIn(): Promise<boolean>
  /**
   * Null if the user cancelled. `showPicker` opens the address of the account picker in a browser window, which closes
   * automatically after the choice, and resolves when the window has closed. For failures other than refusals,
   * `googleSignInErrorMessage` has the message.
   */
  signInWithGoogle(deviceId: string, showPicker: (address: string) => Promise<void>): Promise<User | null>
  signOut(): Promise<void>
  /** If it fails with "requires-recent-login", nothing was deleted. */
  deleteAccount(): Promise<void>
}

/** By mail; or in the terminal of this player, or of the service that several players share. */
export type PasswordLinkPlace = 'mail' | 'thisTerminal' | 'serviceTerminal'

/** Who accepted the declaration of responsible use, kept on the device and copied to the user's cloud profile. */
export interface ResponsibleUseRecord {
  isResponsibleUseAccepted(uid: string): Promise<boolean>
  /** Resolves when it is stored on the device; the cloud is updated when possible. */
  acceptResponsibleUse(email: string | null, uid: string): Promise<void>
  /** True if the cloud has it. Asks at most every 30 s unless forced; never fails. */
  syncResponsibleUseToCloud(email: string | null, uid: string, force?: boolean): Promise<boolean>
}

export interface WebCreatedProviders {
  /**
   * Stores lists that the user created on the linking web page; returns how many. Only fails if the service doesn't
   * answer.
   */
  importWebCreatedProviders(): Promise<number>
}

/**
 * Passes lists and keys from one device to another by code. The receiving device shows the code until the subscription
 * ends or its window closes; a new subscription brings a new code. Whatever has arrived by then is kept, and still
 * reported.
 */
export interface HandOversApi {
  /** Whether other devices can use the same service; if not, codes are useless. */
  isServiceShared(): Promise<boolean>
  /** For the form at "/vincular". The list is stored but still has to be imported. */
  receiveList(listener: (state: CodeState<IptvProvider>) => void): Promise<Disposable>
  /** Receives what another device sends with `sendAiKey`. Searches then use the key. */
  receiveAiKey(listener: (state: CodeState<true>) => void): Promise<Disposable>
  /** For the page "/tv" in a television's browser. Both this and `sendAiKey` fail with a reason for the user. */
  confirmTv(code: string): Promise<ClaimAnswer>
  sendAiKey(code: string): Promise<ClaimAnswer | 'noKey'>
}

/** The state of a code shown by this device. */
export type CodeState<Received> =
  | { phase: 'waiting'; code: string; secondsLeft: number }
  | { phase: 'arriving' }
  | { phase: 'received'; received: Received }
  | { phase: 'expired' }
  /** Nobody is signed in, there is no code, or what arrived could not be kept. */
  | { phase: 'failed'; step: 'user' | 'code' | 'keeping'; reason: string }

export type ClaimAnswer = 'done' | 'unknown' | 'used' | 'expired'

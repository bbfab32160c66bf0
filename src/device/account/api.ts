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
  /** The signed-in user, which the device stores: available immediately, even without the cloud. */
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
  /** True if an OAuth client for Google sign-in is configured. */
  hasGoogleSignIn(): Promise<boolean>
  /**
   * Signs in with the Google account that the user picks; null if the user cancelled. `showPicker` opens the address of
   * the account picker in a browser window, which closes automatically after the choice, and resolves when the window
   * has closed. For any failure, `googleSignInErrorMessage` has the message.
   */
  signInWithGoogle(deviceId: string, showPicker: (address: string) => Promise<void>): Promise<User | null>
  signOut(): Promise<void>
  /**
   * Deletes the user and all their documents in the cloud. Fails with "requires-recent-login", without deleting
   * anything, if the user has to sign in again first.
   */
  deleteAccount(): Promise<void>
}

/**
 * Where the user finds the link for a new password: in a mail, or in the terminal of this player or the shared service.
 */
export type PasswordLinkPlace = 'mail' | 'thisTerminal' | 'serviceTerminal'

/** Who accepted the declaration of responsible use, kept on the device and copied to the user's cloud profile. */
export interface ResponsibleUseRecord {
  isResponsibleUseAccepted(uid: string): Promise<boolean>
  /** Resolves when the acceptance is stored on the device; the cloud is updated when possible. */
  acceptResponsibleUse(email: string | null, uid: string): Promise<void>
  /**
   * Copies the user's acceptance of the declaration from the device to the cloud, and returns whether the cloud has it.
   * Tries at most every 30 s unless `force` is true; never rejects.
   */
  syncResponsibleUseToCloud(email: string | null, uid: string, force?: boolean): Promise<boolean>
}

export interface WebCreatedProviders {
  /**
   * Stores the lists that the user created on the linking web page, and returns how many are new. Their items still
   * have to be imported. Only fails if the service doesn't answer.
   */
  importWebCreatedProviders(): Promise<number>
}

/**
 * Passes lists and AI keys from one device to another by code. The receiving device shows a code until something
 * arrives, the code expires, the subscription ends or the window closes; a new subscription brings a new code. Data
 * that has already arrived when the subscription ends is still stored and reported.
 */
export interface HandOversApi {
  /** Whether other devices can use the same service. If not, codes are useless. */
  isServiceShared(): Promise<boolean>
  /**
   * Creates a code for the web page "/vincular", where the user enters a list for this device. The list is stored, but
   * still has to be imported.
   */
  receiveList(listener: (state: CodeState<IptvProvider>) => void): Promise<Disposable>
  /**
   * Creates a code with which another device can send its AI key (see `sendAiKey`). This device then uses the key for
   * searches.
   */
  receiveAiKey(listener: (state: CodeState<true>) => void): Promise<Disposable>
  /**
   * Links the television whose browser shows this code, on the page "/tv", to the user's account. Fails with a reason
   * for the user.
   */
  confirmTv(code: string): Promise<ClaimAnswer>
  /** Sends this device's key to the device that shows the code. Fails with a reason for the user. */
  sendAiKey(code: string): Promise<ClaimAnswer | 'noKey'>
}

/** The state of a code shown by this device. */
export type CodeState<Received> =
  | { phase: 'waiting'; code: string; secondsLeft: number }
  | { phase: 'arriving' }
  | { phase: 'received'; received: Received }
  | { phase: 'expired' }
  /** Nobody is signed in, no code could be created, or what arrived could not be stored. */
  | { phase: 'failed'; step: 'user' | 'code' | 'keeping'; reason: string }

export type ClaimAnswer = 'done' | 'unknown' | 'used' | 'expired'

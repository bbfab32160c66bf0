/*
 * Carries out account requests against the cloud and tidies what the user typed first. Signing in
 * and registering both follow the same path: the cloud authenticates, then the user's profile is
 * written, then the user is returned. The profile comes second because documents can be written
 * only once somebody is signed in. If that step fails, the method rejects although the user is
 * already signed in.
 */
import { isCloudError } from '../../core/account/cloudError'
import { authErrorMessage } from '../../core/account/errorMessages'
import type { User } from '../../core/account/user'
import { relay } from '../platform/remote'
import type { AuthService } from './api'
import type { Cloud } from './cloud'
import { type GoogleClient, pickGoogleAccount } from './googleAccount'
import { log } from './log'
import { ensureUserProfile, writeUserProfile } from './userProfile'

/** Signs the user in and out, and writes the cloud profile along the way. */
export class CloudAuthService implements AuthService {
  readonly #cloud: Cloud
  readonly #googleClient?: GoogleClient

  constructor(cloud: Cloud, googleClient?: GoogleClient) {
    this.#cloud = cloud
    this.#googleClient = googleClient
  }

  async currentUser() {
    return this.#cloud.currentUser
  }

  async farewell() {
    const { farewell } = this.#cloud
    // Null, meaning that no session was ended by the service, is passed on; an error becomes a
    // message for the user.
    return farewell && authErrorMessage(farewell)
  }

  async onUserChange(listener: (user: User | null) => void) {
    return relay(listener, tell => this.#cloud.onUserChange(tell))
  }

  async signInWithEmail(email: string, password: string) {
    // Registration trims the password too. Both must do the same: "faro " is registered as "faro"
    // and could not be matched otherwise.
    const { user } = await this.#cloud.signInWithEmail(email.trim(), password.trim())
    await ensureUserProfile(this.#cloud, user)
    return user
  }

  async registerWithEmail(email: string, password: string, deviceId: string) {
    const { user } = await this.#cloud.createUser(email.trim(), password.trim())
    await writeUserProfile(this.#cloud, user, deviceId)
    return user
  }

  sendPasswordResetEmail(email: string) {
    return this.#cloud.sendPasswordResetEmail(email.trim())
  }

  async hasGoogleSignIn() {
    return this.#googleClient !== undefined
  }

  async signInWithGoogle(deviceId: string, showPicker: (address: string) => Promise<void>) {
    try {
      // Thrown inside the `try`, so that it is logged like any other failure.
      if (!this.#googleClient) throw new Error('DEVELOPER_ERROR: TELVANE_GOOGLE_CLIENT is not set')
      const idToken = await pickGoogleAccount(this.#googleClient, showPicker)
      // Without a token there is nothing to sign in with. The caller gets null, not an error.
      if (!idToken) return null
      const { user, isNewUser } = await this.#cloud.signInWithIdToken(idToken)
      await ensureUserProfile(this.#cloud, user)
      // The device's ID is recorded only when this sign-in created the account.
      if (isNewUser) await writeUserProfile(this.#cloud, user, deviceId)
      return user
    } catch (error) {
      log(`Error en Google Sign-In: ${isCloudError(error) ? error.code : error}`)
      throw error
    }
  }

  signOut() {
    return this.#cloud.signOut()
  }

  async deleteAccount() {
    // Checked here so that the caller gets this message and no request is made.
    if (!this.#cloud.currentUser) throw new Error('No hay usuario autenticado')
    await this.#cloud.deleteUser()
  }
}

/*
 * Gives the page one remote object for everything about the account: signing in and out, the
 * declaration of responsible use, hand-overs and importing providers. The constructor builds four
 * helpers from the same options, so they work on one shared cloud, and nearly every method passes
 * its call straight to one of them. Arguments are converted with `String` or compared with `true`
 * on the way, because TypeScript's types aren't checked when a call arrives from a page. Deleting
 * the account is the exception, as it also cleans up the stored key.
 */
import { RpcTarget } from 'capnweb'
import type { User } from '../../core/account/user'
import { type Clock, systemClock } from '../../core/clock'
import type { AiKeyStore } from '../search/AiKeyStore'
import type { AccountApi } from './api'
import { CloudAuthService } from './CloudAuthService'
import type { Cloud } from './cloud'
import type { GoogleClient } from './googleAccount'
import { HandOvers, type HandOversOptions } from './HandOvers'
import { log } from './log'
import { ResponsibleUse } from './ResponsibleUse'
import { WebProviders, type WebProvidersOptions } from './WebProviders'

export interface AccountServiceOptions
  extends Omit<WebProvidersOptions, 'providers'>,
    Pick<HandOversOptions, 'isServiceShared'> {
  aiKeys: HandOversOptions['aiKeys'] & Pick<AiKeyStore, 'removeKeyOf'>
  /**
   * One function serves both helpers, so its result must have the methods that each of them needs.
   */
  providers: () => ReturnType<WebProvidersOptions['providers']> & ReturnType<HandOversOptions['providers']>
  googleClient?: GoogleClient
  clock?: Clock
}

/** What the page may request about the user's account. */
export class AccountService extends RpcTarget implements AccountApi {
  readonly #auth: CloudAuthService
  readonly #responsibleUse: ResponsibleUse
  readonly #webProviders: WebProviders
  readonly #handOvers: HandOvers
  readonly #aiKeys: AccountServiceOptions['aiKeys']
  readonly #cloud: Cloud

  constructor({ googleClient, clock = systemClock, ...options }: AccountServiceOptions) {
    super()
    this.#auth = new CloudAuthService(options.cloud, googleClient)
    this.#responsibleUse = new ResponsibleUse(options.preferences, options.cloud, clock)
    this.#webProviders = new WebProviders(options)
    // The clock was taken out of `options` above, so it has to be put back, with its default
    // applied.
    this.#handOvers = new HandOvers({ ...options, clock })
    this.#aiKeys = options.aiKeys
    this.#cloud = options.cloud
  }

  /**
   * A getter on the class, because capnweb exposes members of the prototype but not an object's
   * own fields.
   */
  get handOvers() {
    return this.#handOvers
  }

  currentUser() {
    return this.#auth.currentUser()
  }

  farewell() {
    return this.#auth.farewell()
  }

  onUserChange(listener: (user: User | null) => void) {
    return this.#auth.onUserChange(listener)
  }

  signInWithEmail(email: string, password: string) {
    return this.#auth.signInWithEmail(String(email), String(password))
  }

  registerWithEmail(email: string, password: string, deviceId: string) {
    return this.#auth.registerWithEmail(String(email), String(password), String(deviceId))
  }

  sendPasswordResetEmail(email: string) {
    return this.#auth.sendPasswordResetEmail(String(email))
  }

  hasGoogleSignIn() {
    return this.#auth.hasGoogleSignIn()
  }

  signInWithGoogle(deviceId: string, showPicker: (address: string) => Promise<void>) {
    return this.#auth.signInWithGoogle(String(deviceId), showPicker)
  }

  signOut() {
    return this.#auth.signOut()
  }

  async deleteAccount() {
    // Read before the deletion, which leaves no current user to ask. If nobody is signed in,
    // `deleteAccount` throws and the fallback is never used.
    const uid = this.#cloud.currentUser?.uid ?? ''
    await this.#auth.deleteAccount()
    // The account has already been deleted, so a failure here is only logged.
    await this.#aiKeys
      .removeKeyOf(uid)
      .catch(error => log(`the key for the model could not be removed: ${error}`))
  }

  isResponsibleUseAccepted(uid: string) {
    return this.#responsibleUse.isResponsibleUseAccepted(String(uid))
  }

  acceptResponsibleUse(email: string | null, uid: string) {
    // `String(null)` would give the text "null", so a missing address is passed on as it is.
    return this.#responsibleUse.acceptResponsibleUse(email && String(email), String(uid))
  }

  syncResponsibleUseToCloud(email: string | null, uid: string, force = false) {
    // Only `true` itself forces the copy; a value such as 1 or "false" doesn't.
    return this.#responsibleUse.syncResponsibleUseToCloud(email && String(email), String(uid), force === true)
  }

  importWebCreatedProviders() {
    return this.#webProviders.importWebCreatedProviders()
  }
}

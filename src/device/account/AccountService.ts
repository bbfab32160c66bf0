import { RpcTarget } from 'capnweb'
import type { User } from '../../core/account/user'
import { type Clock, systemClock } from '../../core/clock'
import type { Preferences } from '../../core/preferences'
import { Listeners, Subscription } from '../platform/remote'
import type { AccountApi } from './api'
import type { Cloud } from './cloud'
import { ResponsibleUse } from './ResponsibleUse'

export interface AccountServiceOptions {
  cloud: Cloud
  preferences: Preferences
  clock?: Clock
}

/** What the page may ask of the user's account. */
export class AccountService extends RpcTarget implements AccountApi {
  readonly #cloud: Cloud
  readonly #responsibleUse: ResponsibleUse

  constructor({ cloud, preferences, clock = systemClock }: AccountServiceOptions) {
    super()
    this.#cloud = cloud
    this.#responsibleUse = new ResponsibleUse(preferences, cloud, clock)
  }

  currentUser() {
    return this.#cloud.currentUser()
  }

  async onUserChange(listener: (user: User | null) => void) {
    const told = new Listeners<User | null>()
    const kept = told.add(listener)
    const changes = this.#cloud.onUserChange(user => told.emit(user))
    return new Subscription(() => {
      changes[Symbol.dispose]()
      kept[Symbol.dispose]()
    })
  }

  async signInWithEmail(email: string, password: string) {
    const { user } = await this.#cloud.signInWithEmail(String(email).trim(), String(password).trim())
    return user
  }

  async registerWithEmail(email: string, password: string, _deviceId: string) {
    const { user } = await this.#cloud.createUser(String(email).trim(), String(password).trim())
    return user
  }

  async sendPasswordResetEmail(email: string) {
    await this.#cloud.sendPasswordResetEmail(String(email).trim())
  }

  async signInWithGoogle(): Promise<User | null> {
    throw new Error('DEVELOPER_ERROR: there is no OAuth client')
  }

  signOut() {
    return this.#cloud.signOut()
  }

  async deleteAccount() {
    if (!(await this.#cloud.currentUser())) throw new Error('No hay usuario autenticado')
    await this.#cloud.deleteUser()
  }

  isResponsibleUseAccepted(uid: string) {
    return this.#responsibleUse.isResponsibleUseAccepted(String(uid))
  }

  acceptResponsibleUse(email: string | null, uid: string) {
    return this.#responsibleUse.acceptResponsibleUse(email, String(uid))
  }

  syncResponsibleUseToCloud(email: string | null, uid: string, force = false) {
    return this.#responsibleUse.syncResponsibleUseToCloud(email, String(uid), force === true)
  }

  async importWebCreatedProviders() {
    return 0
  }
}

import { type CloudApi, type SignIn, sessionEnded, type UserSession } from '../../cloud/api'
import { CloudError, isCloudError } from '../../core/account/cloudError'
import type { CloudDocuments, Fields } from '../../core/account/documents'
import type { User } from '../../core/account/user'
import { type Clock, systemClock, withTimeout } from '../../core/clock'
import { log } from '../../core/log'
import { Listeners, relay } from '../platform/remote'
import type { Secrets } from '../platform/secrets'
import type { Cloud, Credential } from './cloud'
import type { CloudLine, OpenCloudLine } from './cloudLines'

export interface TelvaneCloudOptions {
  openLine: OpenCloudLine
  secrets: Secrets
  /** Distinguishes this cloud from others: the signed-in user is stored separately for each. */
  name: string
  pages?: string
  /**
   * The cloud runs inside this device. Failed account requests then count as storage errors, because there is no
   * network.
   */
  isOwn?: boolean
  clock?: Clock
}

type SignedIn = Pick<SignIn, 'user' | 'token'>

const answerWithinMs = 20_000
const goodbyeWithinMs = 3000
const listenAgainMs = 1000

/** Our own cloud service, inside this device or shared by several. Connects on the first request. */
export class TelvaneCloud implements Cloud {
  readonly pages?: string
  readonly #openLine: OpenCloudLine
  readonly #secrets: Secrets
  readonly #secretKey: string
  readonly #isOwn: boolean
  readonly #clock: Clock
  readonly #userChanges = new Listeners<User | null>()
  #signedIn: SignedIn | null
  #farewell: CloudError | null = null
  #line?: CloudLine
  #session?: UserSession

  private constructor(options: TelvaneCloudOptions, known?: string) {
    const { openLine, secrets, name, pages, isOwn = false, clock = systemClock } = options
    this.pages = pages
    this.#openLine = openLine
    this.#secrets = secrets
    this.#secretKey = secretKeyOf(name)
    this.#isOwn = isOwn
    this.#clock = clock
    this.#signedIn = known ? (JSON.parse(known) as SignedIn) : null
  }

  static async open(options: TelvaneCloudOptions) {
    return new TelvaneCloud(options, await options.secrets.read(secretKeyOf(options.name)))
  }

  get currentUser() {
    return this.#signedIn?.user ?? null
  }

  get farewell() {
    return this.#farewell
  }

  onUserChange(listener: (user: User | null) => void) {
    listener(this.currentUser)
    return this.#userChanges.add(listener)
  }

  signInWithEmail(email: string, password: string) {
    return this.#signIn(api => api.signInWithEmail(email, password))
  }

  createUser(email: string, password: string) {
    return this.#signIn(api => api.createUser(email, password))
  }

  signInWithIdToken(idToken: string) {
    return this.#signIn(api => api.signInWithIdToken(idToken))
  }

  async sendPasswordResetEmail(email: string) {
    await this.#answer('auth', this.#api.sendPasswordReset(email))
    return this.#isOwn ? 'thisTerminal' : 'serviceTerminal'
  }

  async signOut() {
    if (!this.#signedIn) return
    const farewell = this.#sessionOf(this.#signedIn).signOut()
    await this.#become(null)
    // Without a connection, the session stays open at the service until it expires.
    await withTimeout(this.#clock, goodbyeWithinMs, Promise.resolve(farewell)).catch(() => {})
  }

  async deleteUser() {
    await this.#asUser('auth', session => session.deleteUser())
    await this.#become(null)
  }

  call(name: string, payload: object, { timeoutMs }: { timeoutMs?: number } = {}) {
    return this.#asUser('functions', session => session.call(name, payload), timeoutMs)
  }

  readonly documents: CloudDocuments = {
    read: path => this.#asUser('documents', session => session.read(path)),
    write: writes => this.#asUser('documents', session => session.write(writes)),
    update: (path, fields) => this.#asUser('documents', session => session.update(path, fields)),
    findWithNull: (collection, field) =>
      this.#asUser('documents', session => session.findWithNull(collection, field)),
    listen: async (path, listener) => relay(listener, tell => this.#keepListening(path, tell)),
  }

  async close() {
    await this.#line?.close()
  }

  async #signIn(ask: (api: CloudApi) => Promise<SignIn>): Promise<Credential> {
    const { user, token, isNewUser } = await this.#answer('auth', ask(this.#api))
    await this.#become({ user, token })
    return { user, isNewUser }
  }

  async #become(signedIn: SignedIn | null, farewell: CloudError | null = null) {
    this.#signedIn = signedIn
    this.#farewell = farewell
    this.#session = undefined
    const kept = signedIn
      ? this.#secrets.write(this.#secretKey, JSON.stringify(signedIn))
      : this.#secrets.remove(this.#secretKey)
    // If this fails, the change is lost at the next start.
    await kept.catch(error => log.error('[Account] The sign-in could not be saved:', error))
    if (this.#signedIn === signedIn) this.#userChanges.emit(this.currentUser)
  }

  async #asUser<T>(
    service: CloudError['service'],
    ask: (session: UserSession) => Promise<T>,
    timeoutMs?: number,
  ): Promise<T> {
    const signedIn = this.#signedIn
    if (!signedIn) throw new CloudError(service, 'unauthenticated', 'Nobody is signed in')
    try {
      return await this.#answer(service, ask(this.#sessionOf(signedIn)), timeoutMs)
    } catch (error) {
      const isOver = isCloudError(error) && error.code === sessionEnded
      if (isOver && this.#signedIn === signedIn) await this.#become(null, error)
      throw error
    }
  }

  /**
   * Returns the answer or throws a `CloudError`. Other errors, such as a timeout, become one that says the connection
   * was lost. In account requests to the device's own cloud, they become a storage error.
   */
  async #answer<T>(service: CloudError['service'], asked: Promise<T>, timeoutMs = answerWithinMs) {
    try {
      return await withTimeout(this.#clock, timeoutMs, Promise.resolve(asked))
    } catch (error) {
      if (isCloudError(error)) throw error
      const message = error instanceof Error ? error.message : String(error)
      if (service !== 'auth') throw new CloudError(service, 'unavailable', message)
      throw new CloudError('auth', this.#isOwn ? 'storage-failed' : 'network-request-failed', message)
    }
  }

  get #api() {
    if (!this.#line) {
      const line = this.#openLine(() => {
        if (this.#line !== line) return
        this.#line = undefined
        this.#session = undefined
      })
      this.#line = line
    }
    return this.#line.api
  }

  /** Returns the session immediately: requests can be sent to it before it has started. */
  #sessionOf({ token }: SignedIn): UserSession {
    if (!this.#session) {
      const resumed = this.#api.resume(token)
      const session = resumed as unknown as UserSession
      this.#session = session
      resumed.catch(() => {
        if (this.#session === session) this.#session = undefined
      })
    }
    return this.#session
  }

  /** Listens to a document, and listens again when a lost connection has been restored. */
  #keepListening(path: string, tell: (fields: Fields | null) => void): Disposable {
    let subscription: Disposable | undefined
    let retry: Disposable | undefined
    let ended = false
    const listen = async () => {
      try {
        subscription = await this.#asUser('documents', session => session.listen(path, tell))
        if (ended) return subscription[Symbol.dispose]()
        const remote = subscription as Disposable & { onRpcBroken(onBroken: () => void): void }
        remote.onRpcBroken(listenLater)
      } catch (error) {
        if (isCloudError(error) && error.code !== 'unavailable') return
        listenLater()
      }
    }
    const listenLater = () => {
      if (!ended) retry = this.#clock.after(listenAgainMs, listen)
    }
    void listen()
    return {
      [Symbol.dispose]() {
        ended = true
        retry?.[Symbol.dispose]()
        subscription?.[Symbol.dispose]()
      },
    }
  }
}

/** Key of the secret that exists while the user is signed in to the cloud with this name. */
export const secretKeyOf = (name: string) => `signed-in ${name}`

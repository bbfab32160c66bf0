import { sessionEndedError } from '../../../cloud/api'
import { readFields, writeFields } from '../../../cloud/documents/fields'
import { CloudError } from '../../../core/account/cloudError'
import type { CloudDocuments, DocumentWrite, Fields } from '../../../core/account/documents'
import type { User } from '../../../core/account/user'
import { type Clock, systemClock, withTimeout } from '../../../core/clock'
import { log } from '../../../core/log'
import { Listeners, relay } from '../../platform/remote'
import type { Secrets } from '../../platform/secrets'
import type { Cloud, Credential } from '../cloud'
import type { FirebaseConfig } from './config'
import { cloudErrorOf } from './errors'
import { fromFirestore, toFirestore } from './fields'
import { KeptSignIn } from './KeptSignIn'
import type { FirebaseSdk, SdkAuth, SdkCredential } from './sdk'

export interface FirebaseCloudOptions {
  config: FirebaseConfig
  sdk: FirebaseSdk
  secrets: Secrets
  clock?: Clock
}

interface Services {
  app: object
  auth: SdkAuth
  db: object
  functions: object
}

const startDelayMs = 100
const answerWithinMs = 20_000
/** An account may have thousands of documents to delete. */
const deletionWithinMs = 120_000
const goodbyeWithinMs = 3000

/**
 * Accounts and documents at a service that scales automatically. Its rules decide what users may do with their own
 * documents; everything that involves other users goes through functions (see the folder `firebase`). The SDK is loaded
 * on the first request, or soon after the start if a user is signed in.
 */
export class FirebaseCloud implements Cloud {
  /** Limits the reports of watch progress: each call costs money, and players save every 15 or 30 s. */
  readonly progressEveryMs = 5 * 60_000
  readonly pages: string
  readonly #config: FirebaseConfig
  readonly #sdk: FirebaseSdk
  readonly #clock: Clock
  readonly #kept: KeptSignIn
  readonly #userChanges = new Listeners<User | null>()
  readonly #listening = new Set<() => void>()
  #user: User | null
  #farewell: CloudError | null = null
  #services?: Services
  #starting?: Disposable
  #isListeningToEmulator = false

  private constructor({ config, sdk, clock = systemClock }: FirebaseCloudOptions, kept: KeptSignIn) {
    const { emulators, projectId } = config
    this.pages = emulators?.hosting ? `http://${emulators.hosting}` : `https://${projectId}.web.app`
    this.#config = config
    this.#sdk = sdk
    this.#clock = clock
    this.#kept = kept
    this.#user = kept.user
  }

  static async open(options: FirebaseCloudOptions) {
    const name = `signed-in firebase ${options.config.projectId}`
    const cloud = new FirebaseCloud(options, await KeptSignIn.open(options.secrets, name))
    if (cloud.currentUser) cloud.#startSoon()
    return cloud
  }

  get currentUser() {
    return this.#user
  }

  get farewell() {
    return this.#farewell
  }

  onUserChange(listener: (user: User | null) => void) {
    listener(this.#user)
    return this.#userChanges.add(listener)
  }

  signInWithEmail(email: string, password: string) {
    return this.#signIn(auth => this.#sdk.auth.signInWithEmailAndPassword(auth, email, password))
  }

  createUser(email: string, password: string) {
    return this.#signIn(auth => this.#sdk.auth.createUserWithEmailAndPassword(auth, email, password))
  }

  signInWithIdToken(idToken: string) {
    const { GoogleAuthProvider, signInWithCredential } = this.#sdk.auth
    return this.#signIn(auth => signInWithCredential(auth, GoogleAuthProvider.credential(idToken)))
  }

  async sendPasswordResetEmail(email: string) {
    const { auth } = this.#start()
    await this.#answer('auth', this.#sdk.auth.sendPasswordResetEmail(auth, email))
    return 'mail' as const
  }

  async signOut() {
    if (!this.#user) return
    this.#become(null)
    const left = this.#kept.leave(async () => this.#services?.auth.signOut())
    // Without a connection, the SDK may first wait for its pending request about this user. Don't wait for that.
    await withTimeout(this.#clock, goodbyeWithinMs, left).catch(() => {})
  }

  async deleteUser() {
    await this.#asUser('auth', () => this.#callFunction('deleteUser', {}, deletionWithinMs), deletionWithinMs)
    await this.signOut()
  }

  call(name: string, payload: object, { timeoutMs }: { timeoutMs?: number } = {}) {
    return this.#asUser('functions', () => this.#callFunction(name, payload, timeoutMs), timeoutMs)
  }

  readonly documents: CloudDocuments = {
    read: path =>
      this.#asUser('documents', async ({ db }) => {
        if (!isOwn(path)) return this.#codes({ read: path })
        const { getDoc, doc } = this.#sdk.documents
        const fields = (await getDoc(doc(db, path))).data()
        return fields ? fromFirestore(fields) : null
      }),
    write: writes => this.#asUser('documents', services => this.#write(services, writes)),
    update: (path, fields) =>
      this.#asUser('documents', async ({ db }) => {
        if (!isOwn(path)) return void (await this.#codes({ update: path, fields: writeFields(fields) }))
        const { updateDoc, doc, serverTimestamp } = this.#sdk.documents
        await updateDoc(doc(db, path), toFirestore(fields, serverTimestamp()))
      }),
    findWithNull: (path, field) =>
      this.#asUser('documents', async ({ db }) => {
        const { getDocs, query, collection, where } = this.#sdk.documents
        const { docs } = await getDocs(query(collection(db, path), where(field, '==', null)))
        return docs.map(found => ({ id: found.id, fields: fromFirestore(found.data()!) }))
      }),
    listen: async (path, listener) => relay(listener, tell => this.#listen(path, tell)),
  }

  async close() {
    this.#starting?.[Symbol.dispose]()
    this.#endListening()
    if (this.#services) await this.#sdk.app.deleteApp(this.#services.app)
    this.#services = undefined
  }

  /** Loads the SDK early. That blocks everything for a moment, which nobody notices while the window is opening. */
  #startSoon() {
    this.#starting = this.#clock.after(startDelayMs, () => {
      try {
        this.#start()
      } catch (error) {
        // The first request will fail with the same error and report it.
        log.warn('[Cloud] The SDK could not be loaded:', error)
      }
    })
  }

  #start(): Services {
    if (this.#services) return this.#services
    const { app, auth, documents, functions } = this.#sdk
    const { emulators, region = 'us-central1', ...config } = this.#config
    // The SDK's log would reveal the content of documents.
    app.setLogLevel('silent')
    const started = app.initializeApp(config, `player ${crypto.randomUUID()}`)
    const services = {
      app: started,
      auth: auth.initializeAuth(started, { persistence: this.#kept.persistence }),
      db: documents.getFirestore(started),
      functions: functions.getFunctions(started, region),
    }
    if (emulators) {
      auth.connectAuthEmulator(services.auth, `http://${emulators.auth}`, { disableWarnings: true })
      documents.connectFirestoreEmulator(services.db, ...hostAndPort(emulators.firestore))
      functions.connectFunctionsEmulator(services.functions, ...hostAndPort(emulators.functions))
    }
    // The service ends a sign-in if the user is deleted or has a new password.
    services.auth.onAuthStateChanged(user => {
      if (!user && this.#user) this.#become(null, sessionEndedError())
    })
    this.#services = services
    return services
  }

  async #signIn(ask: (auth: SdkAuth) => Promise<SdkCredential>): Promise<Credential> {
    const credential = await this.#answer('auth', ask(this.#start().auth))
    const { uid, email } = credential.user
    const user = { uid, email }
    this.#become(user)
    return { user, isNewUser: this.#sdk.auth.getAdditionalUserInfo(credential)?.isNewUser ?? false }
  }

  #become(user: User | null, farewell: CloudError | null = null) {
    this.#endListening()
    this.#user = user
    this.#farewell = farewell
    this.#userChanges.emit(user)
  }

  async #asUser<T>(
    service: CloudError['service'],
    ask: (services: Services) => Promise<T>,
    timeoutMs?: number,
  ): Promise<T> {
    const user = this.#user
    if (!user) throw new CloudError(service, 'unauthenticated', 'Nobody is signed in')
    const services = this.#start()
    const asked = async () => {
      // On the first request, the SDK checks whether the stored sign-in is still valid.
      await services.auth.authStateReady()
      const isStillIn = services.auth.currentUser?.uid === user.uid
      if (!isStillIn) throw this.#farewell ?? sessionEndedError()
      return ask(services)
    }
    return this.#answer(service, asked(), timeoutMs)
  }

  async #answer<T>(service: CloudError['service'], asked: Promise<T>, timeoutMs = answerWithinMs) {
    try {
      return await withTimeout(this.#clock, timeoutMs, asked)
    } catch (error) {
      throw cloudErrorOf(error, service)
    }
  }

  async #callFunction(name: string, payload: object, timeout = answerWithinMs) {
    const { functions } = this.#start()
    const { data } = await this.#sdk.functions.httpsCallable(functions, name, { timeout })(payload)
    return data
  }

  /**
   * Reads or writes the documents behind transfer codes. This goes through a cloud function, because two users share
   * each document.
   */
  async #codes(question: object): Promise<Fields | null> {
    const fields = await this.#callFunction('documents', question)
    return typeof fields === 'string' ? readFields(fields) : null
  }

  async #write({ db }: Services, writes: DocumentWrite[]) {
    if (!writes.every(({ path }) => isOwn(path))) {
      const given = writes.map(write => ('set' in write ? { ...write, set: writeFields(write.set) } : write))
      return void (await this.#codes({ write: given }))
    }
    const { writeBatch, doc, serverTimestamp } = this.#sdk.documents
    const batch = writeBatch(db)
    for (const write of writes) {
      const document = doc(db, write.path)
      if ('delete' in write) batch.delete(document)
      else batch.set(document, toFirestore(write.set, serverTimestamp()), { merge: write.merge === true })
    }
    await batch.commit()
  }

  /** Listens to a document until the subscription is disposed or the user signs out. */
  #listen(path: string, tell: (fields: Fields | null) => void): Disposable {
    const { doc, onSnapshot } = this.#sdk.listening
    const end = onSnapshot(
      doc(this.#listeningStore(), path),
      { includeMetadataChanges: true },
      document => {
        // The SDK's cached copy may be long out of date. The service's answer follows.
        if (document.metadata.fromCache) return
        const fields = document.data()
        tell(fields ? visibleOf(fromFirestore(fields)) : null)
      },
      error => {
        const { code } = cloudErrorOf(error, 'documents')
        // Access to a transfer code is denied once it has expired or been deleted, so this error means that it is gone.
        if (code === 'permission-denied' && !isOwn(path)) tell(null)
        else log.warn(`[Cloud] No more updates for a document: ${code}`)
      },
    )
    this.#listening.add(end)
    return {
      [Symbol.dispose]: () => {
        this.#listening.delete(end)
        end()
      },
    }
  }

  #listeningStore() {
    const { app } = this.#start()
    const { getFirestore, connectFirestoreEmulator } = this.#sdk.listening
    const db = getFirestore(app)
    const { emulators } = this.#config
    if (emulators && !this.#isListeningToEmulator) {
      connectFirestoreEmulator(db, ...hostAndPort(emulators.firestore))
      this.#isListeningToEmulator = true
    }
    return db
  }

  #endListening() {
    for (const end of this.#listening) end()
    this.#listening.clear()
  }
}

/** Leaves out the fields that the service adds for its own use. */
const visibleOf = (fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !name.startsWith('_')))

const isOwn = (path: string) => path.startsWith('users/')

function hostAndPort(address: string): [string, number] {
  const { hostname, port } = new URL(`http://${address}`)
  return [hostname, Number(port)]
}

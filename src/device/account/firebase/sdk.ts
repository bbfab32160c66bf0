import { createRequire } from 'node:module'
import { join } from 'node:path'

/**
 * The parts of the Firebase SDK that the player uses. Few people need it, so it isn't one of the player's packages:
 * `npm start` installs it in a separate folder when required.
 */
export interface FirebaseSdk {
  app: {
    initializeApp(config: object, name: string): object
    deleteApp(app: object): Promise<void>
    setLogLevel(level: 'silent'): void
  }
  auth: {
    initializeAuth(app: object, options: { persistence: new () => object }): SdkAuth
    connectAuthEmulator(auth: SdkAuth, url: string, options: { disableWarnings: boolean }): void
    signInWithEmailAndPassword(auth: SdkAuth, email: string, password: string): Promise<SdkCredential>
    createUserWithEmailAndPassword(auth: SdkAuth, email: string, password: string): Promise<SdkCredential>
    signInWithCredential(auth: SdkAuth, credential: object): Promise<SdkCredential>
    sendPasswordResetEmail(auth: SdkAuth, email: string): Promise<void>
    getAdditionalUserInfo(credential: SdkCredential): { isNewUser: boolean } | null
    GoogleAuthProvider: { credential(idToken: string): object }
  }
  /** Reads and writes without a permanent connection or a local copy. */
  documents: SdkStore & {
    getDoc(document: object): Promise<SdkSnapshot>
    getDocs(query: object): Promise<{ docs: SdkSnapshot[] }>
    query(collection: object, ...conditions: object[]): object
    where(field: string, comparison: '==', value: null): object
    collection(db: object, path: string): object
    updateDoc(document: object, fields: object): Promise<void>
    writeBatch(db: object): SdkBatch
    serverTimestamp(): object
  }
  /** Keeps a connection as long as there are listeners. */
  listening: SdkStore & {
    onSnapshot(
      document: object,
      options: { includeMetadataChanges: boolean },
      tell: (snapshot: SdkSnapshot & { metadata: { fromCache: boolean } }) => void,
      fail: (error: Error) => void,
    ): () => void
  }
  functions: {
    getFunctions(app: object, region: string): object
    connectFunctionsEmulator(functions: object, host: string, port: number): void
    httpsCallable(
      functions: object,
      name: string,
      options: { timeout: number },
    ): (payload: unknown) => Promise<{ data: unknown }>
  }
}

export interface SdkAuth {
  currentUser: SdkUser | null
  authStateReady(): Promise<void>
  onAuthStateChanged(listener: (user: SdkUser | null) => void): () => void
  signOut(): Promise<void>
}

export interface SdkUser {
  uid: string
  email: string | null
}

export interface SdkCredential {
  user: SdkUser
}

interface SdkStore {
  getFirestore(app: object): object
  connectFirestoreEmulator(db: object, host: string, port: number): void
  doc(db: object, path: string): object
}

export interface SdkSnapshot {
  id: string
  data(): Record<string, unknown> | undefined
}

interface SdkBatch {
  set(document: object, fields: object, options: { merge: boolean }): void
  delete(document: object): void
  commit(): Promise<void>
}

/** Loads the SDK from the folder in which it was installed, each part on first use. */
export function loadFirebaseSdk(folder: string): FirebaseSdk {
  const load = createRequire(join(folder, 'package.json'))
  return {
    get app() {
      return load('firebase/app')
    },
    get auth() {
      return load('firebase/auth')
    },
    get documents() {
      return load('firebase/firestore/lite')
    },
    get listening() {
      return load('firebase/firestore')
    },
    get functions() {
      return load('firebase/functions')
    },
  }
}

import { createHash } from 'node:crypto'
import { type AttemptCount, Attempts } from '../../src/cloud/accounts/attempts'
import type { StoredDocument, StoredDocuments } from '../../src/cloud/documents/documentStore'
import type { Fields } from '../../src/core/account/documents'
import { transfers } from '../../src/core/account/transferCodes'
import type { Clock } from '../../src/core/clock'
import { fromFirestore } from '../../src/device/account/firebase/fields'

/** The part of the Firestore client that is used here. */
export interface Firestore {
  doc(path: string): Reference
  collection(path: string): Query
  runTransaction<T>(action: (transaction: Transaction) => Promise<T>): Promise<T>
  recursiveDelete(document: Reference): Promise<void>
}

export interface Reference {
  path: string
  onSnapshot(tell: (snapshot: Snapshot) => void, fail: (error: Error) => void): () => void
}

export interface Snapshot {
  ref: Reference
  data(): Record<string, unknown> | undefined
}

export interface Query {
  where(field: string, comparison: '==' | '<=', value: unknown): Query
  get(): Promise<{ docs: Snapshot[] }>
}

interface Transaction {
  getAll(...documents: Reference[]): Promise<Snapshot[]>
  set(document: Reference, fields: object): void
  delete(document: Reference): void
}

export interface Workplace {
  documents: StoredDocuments
  attempts: Attempts
}

/**
 * Runs an action that reads documents synchronously, although Firestore only returns them asynchronously. Repeats the
 * action until everything it reads has been fetched, so it must have no effects other than on `workplace`. Its writes
 * are stored together, or not at all if it fails; the attempts it notes are counted in both cases.
 */
export async function transact<T>(
  db: Firestore,
  clock: Clock,
  action: (workplace: Workplace) => T | Promise<T>,
): Promise<T> {
  const outcome = await db.runTransaction(async transaction => {
    const known = new Known()
    while (true) {
      const run = new Run(known, clock)
      const outcome = await settled(async () => action(run))
      if (run.isComplete) {
        run.store(db, transaction, 'value' in outcome)
        return outcome
      }
      await known.fetch(db, transaction, run.missing)
    }
  })
  if ('value' in outcome) return outcome.value
  throw outcome.error
}

async function settled<T>(action: () => Promise<T>): Promise<{ value: T } | { error: unknown }> {
  try {
    return { value: await action() }
  } catch (error) {
    return { error }
  }
}

class Missing {
  readonly documents = new Set<string>()
  readonly counts = new Set<string>()
  readonly owners = new Set<string>()
}

/** Everything fetched from Firestore so far. */
class Known {
  readonly documents = new Map<string, StoredDocument | undefined>()
  readonly counts = new Map<string, AttemptCount | undefined>()
  /** Number of codes by user. */
  readonly owners = new Map<string, number>()

  async fetch(db: Firestore, transaction: Transaction, { documents, counts, owners }: Missing) {
    const paths = [...documents]
    const names = [...counts]
    const references = [...paths, ...names.map(attemptsPath)].map(path => db.doc(path))
    const found = references.length ? await transaction.getAll(...references) : []
    paths.forEach((path, index) => {
      const stored = found[index]!.data()
      this.documents.set(path, stored && fromStored(path, stored))
    })
    names.forEach((name, index) => {
      const stored = found[paths.length + index]!.data()
      const count = stored && (fromFirestore(stored) as { attempts: number; endsAt: Date })
      this.counts.set(name, count && { attempts: count.attempts, endsAt: count.endsAt.getTime() })
    })
    for (const owner of owners) {
      // Counts the codes outside the transaction: inside it, this query would keep everybody else from creating codes
      // until the transaction ends.
      const codes = transfers.map(({ collection }) =>
        db.collection(collection).where('_owner', '==', owner).get(),
      )
      this.owners.set(owner, (await Promise.all(codes)).flatMap(({ docs }) => docs).length)
    }
  }
}

class Run implements Workplace {
  readonly missing = new Missing()
  readonly documents: StoredDocuments
  readonly attempts: Attempts
  readonly #written = new Map<string, StoredDocument | undefined>()
  readonly #counts: Counts

  constructor(known: Known, clock: Clock) {
    const { missing } = this
    const written = this.#written
    this.#counts = new Counts(known, missing)
    this.attempts = new Attempts(clock, this.#counts)
    this.documents = {
      get(path) {
        if (!known.documents.has(path)) missing.documents.add(path)
        const document = written.has(path) ? written.get(path) : known.documents.get(path)
        return document?.endsAt && document.endsAt <= clock.now() ? undefined : document
      },
      put: document => void written.set(document.path, document),
      delete: path => void written.set(path, undefined),
      countOfEnding(owner) {
        if (!known.owners.has(owner)) missing.owners.add(owner)
        return known.owners.get(owner) ?? 0
      },
      // Always 0, so that the number of a user's documents isn't limited here: Firestore bills for storage and has
      // limits of its own.
      countOf: () => 0,
      transaction: work => work(),
      findWithNull: unsupported,
      listen: unsupported,
    }
  }

  get isComplete() {
    const { documents, counts, owners } = this.missing
    return documents.size + counts.size + owners.size === 0
  }

  store(db: Firestore, transaction: Transaction, hasSucceeded: boolean) {
    for (const [name, { attempts, endsAt }] of this.#counts.changed()) {
      transaction.set(db.doc(attemptsPath(name)), { attempts, endsAt: new Date(endsAt) })
    }
    if (!hasSucceeded) return
    for (const [path, document] of this.#written) {
      if (document) transaction.set(db.doc(path), toStored(document))
      else transaction.delete(db.doc(path))
    }
  }
}

/** Attempt counts by name. Records which of them still have to be fetched and which have changed. */
class Counts extends Map<string, AttemptCount> {
  readonly #known: Known
  readonly #missing: Missing

  constructor(known: Known, missing: Missing) {
    super()
    this.#known = known
    this.#missing = missing
  }

  override get(name: string) {
    if (!this.#known.counts.has(name)) this.#missing.counts.add(name)
    const known = this.#known.counts.get(name)
    if (known && !this.has(name)) this.set(name, { ...known })
    return super.get(name)
  }

  changed() {
    return [...this].filter(([name, { attempts, endsAt }]) => {
      const known = this.#known.counts.get(name)
      return known?.attempts !== attempts || known.endsAt !== endsAt
    })
  }
}

const attemptsPath = (name: string) => `attempts/${createHash('sha256').update(name).digest('base64url')}`

/** Stores the owner and expiry of a code among its fields, under names that no other field can have. */
function toStored({ path, owner, fields, endsAt }: StoredDocument): object {
  if (path.startsWith('users/')) return fields
  return { ...fields, _owner: owner, _endsAt: new Date(endsAt!) }
}

function fromStored(path: string, stored: Record<string, unknown>): StoredDocument {
  const { _owner: owner, _endsAt: endsAt, ...fields } = fromFirestore(stored)
  if (path.startsWith('users/')) return { path, owner: path.split('/')[1]!, fields: fields as Fields }
  return { path, owner: String(owner), fields: fields as Fields, endsAt: (endsAt as Date).getTime() }
}

function unsupported(): never {
  throw new Error('Not supported here: devices query the database directly')
}

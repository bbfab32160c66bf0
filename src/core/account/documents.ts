/** Replaced by the service with its own time when it stores the document. */
export const serverTime = { $time: 'server' } as const

export type FieldValue =
  null | boolean | number | string | Date | typeof serverTime | FieldValue[] | { [name: string]: FieldValue }

export type Fields = { [name: string]: FieldValue }

export interface CloudDocument {
  id: string
  fields: Fields
}

export type DocumentWrite =
  /** Replaces the document, or with `merge` only the given fields, maps field by field. */
  { path: string; set: Fields; merge?: boolean } | { path: string; delete: true }

/**
 * Documents have paths like "users/5f2/providers/7": collection, id, collection, id. What a user may not read or write
 * fails with the code "permission-denied".
 *
 * Documents of the collections in `transferCodes.ts` hand something over to whoever knows their code. There the service
 * alone decides, by its own clock:
 * - `write` fails with "already-exists" for a code that is in use, whoever uses it;
 * - `update` completes a document that waits, once, for any user; it fails with "not-found", with "failed-precondition"
 *   after it was completed, with "deadline-exceeded" after the code's life;
 * - only who created the document reads what came into it, or deletes it;
 * - guessing codes ends with "too-many-requests".
 */
export interface CloudDocuments {
  read(path: string): Promise<Fields | null>
  /** Either all of the writes are stored or none. */
  write(writes: DocumentWrite[]): Promise<void>
  /** Changes fields of a document that exists; fails with "not-found" otherwise. */
  update(path: string, fields: Fields): Promise<void>
  /** The documents of a collection that have the field and hold null in it, by id. */
  findWithNull(collection: string, field: string): Promise<CloudDocument[]>
  /** Calls the listener with the current document and after each change; null if there is none. */
  listen(path: string, listener: (fields: Fields | null) => void): Promise<Disposable>
}

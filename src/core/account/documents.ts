/** The service replaces this value with its own time when it stores the document. */
export const serverTime = { $time: 'server' } as const

export type FieldValue =
  null | boolean | number | string | Date | typeof serverTime | FieldValue[] | { [name: string]: FieldValue }

export type Fields = { [name: string]: FieldValue }

export interface CloudDocument {
  id: string
  fields: Fields
}

export type DocumentWrite =
  /** Replaces the document or, with `merge`, only the given fields. Maps are merged field by field. */
  { path: string; set: Fields; merge?: boolean } | { path: string; delete: true }

/**
 * Documents have paths like "users/5f2/providers/7": collection, id, collection, id. Reading or writing anything that
 * the user has no access to fails with the code "permission-denied".
 *
 * Through the collections in `transferCodes.ts`, anyone who knows a code, which is the document's id, can send something
 * to the user who created it. These collections have their own rules, and the service's clock decides when a code has
 * expired:
 * - `write` fails with "already-exists" if the code is in use, even by the same user;
 * - `update` completes a waiting document, once, for any user; it fails with "not-found", with "failed-precondition" if
 *   the document is already complete, and with "deadline-exceeded" if the code has expired;
 * - only the document's owner can read its content or delete it: the user who created it or, for `tvPageTransfer`, the
 *   user who confirmed it;
 * - after too many attempts with other users' codes, users can only use the codes that they already have; any other
 *   code, even a new one, fails with "too-many-requests".
 */
export interface CloudDocuments {
  read(path: string): Promise<Fields | null>
  /** Stores all of the writes, or none of them. */
  write(writes: DocumentWrite[]): Promise<void>
  /**
   * Replaces the given fields of a document and keeps the others; maps are replaced, not merged. Fails with "not-found"
   * if the document doesn't exist.
   */
  update(path: string, fields: Fields): Promise<void>
  /** Finds the documents in a collection that have null in this field. Documents without the field don't count. */
  findWithNull(collection: string, field: string): Promise<CloudDocument[]>
  /** Calls the listener with the current document and after each change; with null if the document doesn't exist. */
  listen(path: string, listener: (fields: Fields | null) => void): Promise<Disposable>
}

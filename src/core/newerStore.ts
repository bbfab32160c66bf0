/**
 * The stored data was written by a newer version of the player. `code` identifies the error even in another process.
 */
export class NewerStoreError extends Error {
  override name = 'NewerStoreError'
  readonly code = 'NEWER_STORE'
}

export const isNewerStoreError = (error: unknown) =>
  (error as { code?: unknown } | undefined)?.code === 'NEWER_STORE'

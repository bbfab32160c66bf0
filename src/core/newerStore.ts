/** The stored data was written by a newer version of the player. The code survives transfers between processes. */
export class NewerStoreError extends Error {
  override name = 'NewerStoreError'
  readonly code = 'NEWER_STORE'
}

export const isNewerStoreError = (error: unknown) =>
  (error as { code?: unknown } | undefined)?.code === 'NEWER_STORE'

/** What is stored was written by a version of the player that knows more than this one. Its code survives every way. */
export class NewerStoreError extends Error {
  override name = 'NewerStoreError'
  readonly code = 'NEWER_STORE'
}

export const isNewerStoreError = (error: unknown) =>
  (error as { code?: unknown } | undefined)?.code === 'NEWER_STORE'

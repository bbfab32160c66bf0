/** Errors are identified by the database engine's codes, which survive the transfer between threads. */
function codeOf(error: unknown): string {
  const code = (error as { code?: unknown } | undefined)?.code
  return typeof code === 'string' ? code : ''
}

function hasCode(error: unknown, ...codes: string[]) {
  const code = codeOf(error)
  return codes.some(known => code === known || code.startsWith(`${known}_`))
}

/** Another connection has locked the store. */
export const isTryAgainError = (error: unknown) => hasCode(error, 'SQLITE_BUSY', 'SQLITE_LOCKED')

export const isOutOfMemoryError = (error: unknown) =>
  hasCode(error, 'SQLITE_NOMEM') || codeOf(error) === 'SQLITE_IOERR_NOMEM'

/** The store has reached its size limit, or the disk is full. */
export const isDatabaseFullError = (error: unknown) => hasCode(error, 'SQLITE_FULL')

export const isCorruptStoreError = (error: unknown) => hasCode(error, 'SQLITE_CORRUPT', 'SQLITE_NOTADB')

export const isStoragePressureError = (error: unknown) =>
  isTryAgainError(error) || isOutOfMemoryError(error) || isDatabaseFullError(error)

export const isRetriableOpenError = (error: unknown) => isTryAgainError(error) || isOutOfMemoryError(error)

export class StoreTimeout extends Error {
  override name = 'StoreTimeout'
}

export const isTimeoutError = (error: unknown) => (error as Error | undefined)?.name === 'StoreTimeout'

export class DatabaseNotInitialised extends Error {
  override name = 'DatabaseNotInitialised'

  constructor() {
    super('Llama a LocalDatabase.instance.init() antes de usar la base de datos.')
  }
}

/** One line for each thing that happens to an import. Callers hand over no address and no password. */
export function logImport(message: string, error?: unknown) {
  if (error === undefined) console.info(`[TelvaneImport] ${message}`)
  else console.error(`[TelvaneImport] ${message} | ${errorText(error)}`, error)
}

/** How an error reads in messages and logs. */
export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

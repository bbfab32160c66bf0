import { maskUrlCredentials } from './addresses/maskUrlCredentials'
import { log } from './log'

/** Logs an event during an import, on the page or on the device. */
export function logImport(message: string, error?: unknown) {
  if (error === undefined) log.info(`[Import] ${message}`)
  else log.warn(`[Import] ${message} | ${errorText(error)}`)
}

/** An error's message for screens and logs, with the credentials in any quoted address masked. */
export function errorText(error: unknown): string {
  return maskUrlCredentials(error instanceof Error ? error.message : String(error))
}

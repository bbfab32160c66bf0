import { maskUrlCredentials } from './addresses/maskUrlCredentials'
import { log } from './log'

/** One line for each thing that happens to an import, on the page or in the device. */
export function logImport(message: string, error?: unknown) {
  if (error === undefined) log.info(`[Import] ${message}`)
  else log.warn(`[Import] ${message} | ${errorText(error)}`)
}

/** How an error reads in messages and logs: it may quote an address with its account, which is masked. */
export function errorText(error: unknown): string {
  return maskUrlCredentials(error instanceof Error ? error.message : String(error))
}

import { maskUrlCredentials } from './addresses/maskUrlCredentials'

/** One line for each thing that happens to an import, on the page or in the device. Accounts are masked. */
export function logImport(message: string, error?: unknown) {
  const line = `[TelvaneImport] ${message}${error === undefined ? '' : ` | ${errorText(error)}`}`
  const write = error === undefined ? console.info : console.warn
  write(maskUrlCredentials(line))
}

/** How an error reads in messages and logs: it may quote an address with its account, which is masked. */
export function errorText(error: unknown): string {
  return maskUrlCredentials(error instanceof Error ? error.message : String(error))
}

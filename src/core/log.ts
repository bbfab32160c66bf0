import { maskUrlCredentials } from './addresses/maskUrlCredentials'

type Level = 'debug' | 'info' | 'warn' | 'error'

const at =
  (level: Level) =>
  (text: string, ...details: unknown[]) =>
    // biome-ignore lint/suspicious/noConsole: this is the one place that writes the log.
    console[level](maskUrlCredentials(text), ...details.map(safe))

/** The program's log, in every process. User names, passwords and keys in addresses are masked. */
export const log = { debug: at('debug'), info: at('info'), warn: at('warn'), error: at('error') }

function safe(detail: unknown): unknown {
  if (typeof detail === 'number' || typeof detail === 'boolean' || detail == null) return detail
  return maskUrlCredentials(detail instanceof Error ? describe(detail) : textOf(detail))
}

function describe(error: Error): string {
  const text = error.stack?.includes(error.message) ? error.stack : `${error.name}: ${error.message}`
  return error.cause === undefined ? text : `${text}\ncaused by ${textOf(error.cause)}`
}

function textOf(value: unknown): string {
  if (value instanceof Error) return describe(value)
  if (typeof value === 'string') return value
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value)
  }
}

/** Every key from the model's provider starts with this. */
export const geminiKeyPrefix = 'AIza'

const keyFormat = new RegExp(`^${geminiKeyPrefix}[A-Za-z0-9_-]{20,}$`)

/** Ignores spaces around the key. Trim it before calling `saveUserGeminiKey`, which refuses them. */
export function isValidGeminiKeyFormat(key: string | null | undefined): boolean {
  return keyFormat.test(key?.trim() ?? '')
}

const formatErrorName = 'GeminiKeyFormatError'

/** The message is meant for the user. */
export class GeminiKeyFormatError extends Error {
  override name = formatErrorName

  constructor() {
    super(`La clave debe comenzar por ${geminiKeyPrefix}...`)
  }
}

/** Recognises the error by its name, because errors thrown on the device lose their class on the way to the page. */
export function isGeminiKeyFormatError(error: unknown): error is Error {
  return error instanceof Error && error.name === formatErrorName
}

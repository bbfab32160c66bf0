/** What every key of the model's maker begins with. */
export const geminiKeyPrefix = 'AIza'

const keyFormat = new RegExp(`^${geminiKeyPrefix}[A-Za-z0-9_-]{20,}$`)

/** Blanks around the key don't matter here; `saveUserGeminiKey` refuses them. */
export function isValidGeminiKeyFormat(key: string | null | undefined): boolean {
  return keyFormat.test(key?.trim() ?? '')
}

const formatErrorName = 'GeminiKeyFormatError'

/** Its message is meant for the user. */
export class GeminiKeyFormatError extends Error {
  override name = formatErrorName

  constructor() {
    super(`La clave debe comenzar por ${geminiKeyPrefix}...`)
  }
}

/** Also for an error that comes from the device: only its name and message cross. */
export function isGeminiKeyFormatError(error: unknown): error is Error {
  return error instanceof Error && error.name === formatErrorName
}

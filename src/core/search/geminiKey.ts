/** Every key from the model's provider starts with this. */
export const geminiKeyPrefix = 'AIza'

const keyFormat = new RegExp(`^${geminiKeyPrefix}[A-Za-z0-9_-]{20,}$`)

/** Ignores spaces around the key. `saveUserGeminiKey` doesn't, so trim the key before saving it. */
export function isValidGeminiKeyFormat(key: string | null | undefined): boolean {
  return keyFormat.test(key?.trim() ?? '')
}

/** The message is meant for the user. `code` identifies the error even in another process. */
export class GeminiKeyFormatError extends Error {
  readonly code = 'GEMINI_KEY_FORMAT'

  constructor() {
    super(`La clave debe comenzar por ${geminiKeyPrefix}...`)
  }
}

/** Recognises the error by its `code`, because errors thrown on the device lose their class on the way to the page. */
export const isGeminiKeyFormatError = (error: unknown): error is GeminiKeyFormatError =>
  (error as { code?: unknown } | undefined)?.code === 'GEMINI_KEY_FORMAT'

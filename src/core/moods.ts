/** What a title feels like. These names are stored, and used in questions to the AI model. */
const moodTags = ['Happy', 'Dark', 'Calm', 'Exciting', 'Romantic', 'Scary', 'Funny', 'Dramatic'] as const

export type MoodTag = (typeof moodTags)[number]

export function canonicalMoodTag(text: string | null | undefined): MoodTag | undefined {
  const name = text?.trim().toLowerCase()
  return moodTags.find(tag => tag.toLowerCase() === name)
}

/**
 * Thrown if films need to be classified by mood, but there is no key for the AI model. `code` identifies the error even
 * in another process.
 */
export class MoodClassifierKeyMissing extends Error {
  readonly code = 'MOOD_KEY_MISSING'

  constructor() {
    super('No hay clave IA disponible. Configura tu clave en Ajustes › Configurar clave API.')
  }
}

/** Recognises the error by its `code`, because errors thrown on the device lose their class on the way to the page. */
export const isMoodClassifierKeyMissing = (error: unknown): boolean =>
  (error as { code?: unknown } | undefined)?.code === 'MOOD_KEY_MISSING'

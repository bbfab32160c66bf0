/** What a title feels like. These names are stored and spoken with the model. */
const moodTags = ['Happy', 'Dark', 'Calm', 'Exciting', 'Romantic', 'Scary', 'Funny', 'Dramatic'] as const

export type MoodTag = (typeof moodTags)[number]

export function canonicalMoodTag(text: string | null | undefined): MoodTag | undefined {
  const name = text?.trim().toLowerCase()
  return moodTags.find(tag => tag.toLowerCase() === name)
}

const keyMissing = 'MoodClassifierKeyMissing'

/** Films wait for a mood, and nobody has entered a key for the model. */
export class MoodClassifierKeyMissing extends Error {
  override name = keyMissing

  constructor() {
    super('No hay clave IA disponible. Configura tu clave en Ajustes › Configurar clave API.')
  }
}

/** Also for an error that comes from the device: only its name and message cross. */
export const isMoodClassifierKeyMissing = (error: unknown): boolean =>
  error instanceof Error && error.name === keyMissing

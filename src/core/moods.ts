/** What a title feels like. These names are stored and spoken with the model. */
export const moodTags = [
  'Happy',
  'Dark',
  'Calm',
  'Exciting',
  'Romantic',
  'Scary',
  'Funny',
  'Dramatic',
] as const

export type MoodTag = (typeof moodTags)[number]

export function canonicalMoodTag(text: string | null | undefined): MoodTag | undefined {
  const name = text?.trim().toLowerCase()
  return moodTags.find(tag => tag.toLowerCase() === name)
}

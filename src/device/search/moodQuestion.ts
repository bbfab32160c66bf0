/*
 * Builds the question that asks a model for one mood per title, and reads the moods out of its
 * answer. The title itself is the only link between the two, which is why the model is told to
 * return it exactly as received. The answer may be incomplete, so callers must expect titles
 * without a mood.
 */
import { isJsonObject } from '../../core/json'
import { canonicalMoodTag, type MoodTag } from '../../core/moods'
import type { ModelQuestion } from '../../core/search/generativeModel'

/**
 * A mood named here must be one that `canonicalMoodTag` accepts, because `moodsOfAnswer` drops the
 * others.
 */
const instruction = `You are a movie/TV content classifier for a media app with user-supplied playlists.
Given a list of titles (which may be in Spanish, English, or other languages,
sometimes with playlist-title noise like quality tags, language prefixes or year suffixes),
classify each title into exactly ONE mood from this list:
Happy, Dark, Calm, Exciting, Romantic, Scary, Funny, Dramatic.

Before classifying, mentally clean the title:
- Remove prefixes like "ES -", "LAT |", "EN:", "SPA:"
- Remove suffixes like "4K", "HD", "1080p", "BluRay", "(2023)"
- Focus only on the actual movie or show name

Respond ONLY with a valid JSON array. Each element must have:
- "title": the original title exactly as received
- "mood": one of the 8 moods above

Example input: ["ES - The Notebook 1080p", "LAT | Saw III 4K", "Breaking Bad S01"]
Example output: [{"title":"ES - The Notebook 1080p","mood":"Romantic"},{"title":"LAT | Saw III 4K","mood":"Scary"},{"title":"Breaking Bad S01","mood":"Dramatic"}]

Rules:
- Always return the same number of elements as titles received.
- Do NOT add explanation, markdown or extra text. Only the JSON array.
- If unsure, pick the closest mood — never skip a title.
`

export const moodTimeoutMs = 30_000

export function moodQuestion(titles: readonly string[]): ModelQuestion {
  return {
    systemInstruction: { parts: [{ text: instruction }] },
    contents: [{ role: 'user', parts: [{ text: `Classify these titles:\n${JSON.stringify(titles)}` }] }],
    generationConfig: { maxOutputTokens: 8000, temperature: 0.1, responseMimeType: 'application/json' },
  }
}

/** Returns the valid moods in an answer, keyed by lower-case title. Throws if the answer isn't JSON. */
export function moodsOfAnswer(answer: string): Map<string, MoodTag> {
  const records: unknown = JSON.parse(answer)
  const moods = new Map<string, MoodTag>()
  // JSON that isn't an array gives an empty map instead of an error, and elements that aren't
  // objects are skipped.
  for (const record of Array.isArray(records) ? records.filter(isJsonObject) : []) {
    const mood = canonicalMoodTag(String(record.mood ?? ''))
    // Look titles up in lower case. Titles that differ only in case share an entry, and the last
    // one wins.
    if (record.title && mood) moods.set(String(record.title).toLowerCase(), mood)
  }
  return moods
}

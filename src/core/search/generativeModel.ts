/** A question to the generative model, in its service's format. */
export interface ModelQuestion {
  /** Instructions shared by all questions of this sort. */
  systemInstruction?: { parts: { text: string }[] }
  contents: {
    role: string
    parts: ({ text: string } | { inlineData: { mimeType: string; data: string } })[]
  }[]
  /** `maxOutputTokens` also counts what a model thinks before it answers. */
  generationConfig: { maxOutputTokens: number; temperature: number; responseMimeType: string }
}

const searchPrompt = `You are a search assistant. Given a user phrase in any language, return a JSON array of concise search keywords (lowercase, no accents) that best represent what the user wants to watch.

Rules:
- Return ONLY a valid JSON array of strings, no explanation.
- Max 8 terms.
- Include synonyms and genre names in Spanish and English.
- Example: "quiero ver dibus" → ["animacion","infantil","kids","cartoon","disney","animation"]

Phrase: "{{PHRASE}}"
`

export const searchTermsTimeoutMs = 8000

/** Asks which words to search for when the user types or says this phrase. */
export function searchTermsQuestion(phrase: string): ModelQuestion {
  const text = searchPrompt.replace('{{PHRASE}}', () => phrase.trim())
  return {
    contents: [{ role: 'user', parts: [{ text }] }],
    generationConfig: { maxOutputTokens: 2000, temperature: 0, responseMimeType: 'application/json' },
  }
}

/** The terms in an answer; an empty list if the answer isn't a JSON array. */
export function searchTermsOf(answer: string): string[] {
  let terms: unknown
  try {
    terms = JSON.parse(answer)
  } catch {
    return []
  }
  if (!Array.isArray(terms)) return []
  return terms.flatMap(term => (typeof term === 'string' && term.trim().toLowerCase()) || [])
}

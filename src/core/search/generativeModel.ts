/** One question to the generative model, as its service wants it. */
export interface ModelQuestion {
  /** What holds for every question of this sort. */
  systemInstruction?: { parts: { text: string }[] }
  contents: {
    role: string
    parts: ({ text: string } | { inlineData: { mimeType: string; data: string } })[]
  }[]
  /** Models count what they think as output, too. */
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

/** Asks for the words to look for when somebody says this. */
export function searchTermsQuestion(phrase: string): ModelQuestion {
  const text = searchPrompt.replace('{{PHRASE}}', () => phrase.trim())
  return {
    contents: [{ role: 'user', parts: [{ text }] }],
    generationConfig: { maxOutputTokens: 2000, temperature: 0, responseMimeType: 'application/json' },
  }
}

/** The terms of an answer; none when it makes no sense. */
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

/** One question to the generative model, as its service wants it. */
export interface ModelQuestion {
  /** What holds for every question of this sort. */
  systemInstruction?: { parts: { text: string }[] }
  contents: {
    role: string
    parts: ({ text: string } | { inlineData: { mimeType: string; data: string } })[]
  }[]
  generationConfig: { maxOutputTokens: number; temperature: number; responseMimeType: string }
}

export interface ModelRequest {
  url: string
  method: 'POST'
  headers: Record<string, string>
  body: string
}

/** The names of models expire, so the environment can tell another. */
export function modelRequest(
  env: Record<string, string | undefined>,
  key: string,
  question: ModelQuestion,
): ModelRequest {
  const {
    TELVANE_MODEL_API: base = 'https://generativelanguage.googleapis.com/v1beta',
    TELVANE_MODEL_NAME: name = 'gemini-1.5-flash',
  } = env
  return {
    url: `${base}/models/${encodeURIComponent(name)}:generateContent`,
    method: 'POST',
    // Not in the address: those are logged on their way.
    headers: { 'Content-Type': 'application/json', 'x-goog-api-key': key },
    body: JSON.stringify(question),
  }
}

interface ModelReply {
  candidates?: { content?: { parts?: { text?: string }[] } }[]
}

/** The model's answer; empty when it gave none. */
export function textOfReply(reply: unknown): string {
  const parts = (reply as ModelReply | null)?.candidates?.[0]?.content?.parts
  return Array.isArray(parts) ? parts.map(part => part?.text ?? '').join('') : ''
}

/** Why the service refused, in its own words and without the key. */
export function refusalOfModel(status: number, reply: unknown, key: string): Error {
  const message = (reply as { error?: { message?: unknown } } | null)?.error?.message
  return new Error(`The model answered ${status}: ${String(message ?? '').replaceAll(key, '…')}`)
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
    generationConfig: { maxOutputTokens: 150, temperature: 0, responseMimeType: 'application/json' },
  }
}

/** The terms of an answer; none when it is no list. Fails when it is no JSON, or a list of something else. */
export function searchTermsOf(answer: string): string[] {
  const terms: unknown = JSON.parse(answer)
  if (!Array.isArray(terms)) return []
  return terms.flatMap(term => {
    if (typeof term !== 'string') throw new TypeError('A search term is no text')
    return term.trim().toLowerCase() || []
  })
}

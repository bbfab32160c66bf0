/*
 * Imitates a generative model with fixed rules, so that the same prompt gets the same answer. A
 * request passes the checks of key, model and role in turn; then the last message decides between
 * transcription, moods and search terms. `answered` and `refusal` wrap the results in the
 * service's format, and the odd answers for tests are built with the same helpers, so they differ
 * from normal ones just in the intended point.
 */
import art from './art/index.json'
import type { Fault } from './faults'
import { json, type Service } from './server'

export const modelKey = 'AIza_only_for_tests_00000000'

/** The available models. Requests for any other are refused as if it had been discontinued. */
const models = [
  'gemini-2.5-flash-lite',
  'gemini-3-flash-lite-preview-11-2025',
  'gemini-3-flash-lite',
  'gemini-3-flash-lite-image',
  'gemini-3-pro',
  'gemini-flash-lite-latest',
]

/** The terms that the model suggests for these words. */
const terms: [word: RegExp, terms: string[]][] = [
  [/miedo|terror|scary|horror/i, ['terror', 'miedo', 'horror', 'niebla', 'umbral']],
  [/dibu|niñ|infantil|kids|cartoon/i, ['infantil', 'animacion', 'kids', 'cartoon', 'peques']],
  [/noticia|news/i, ['noticias', 'news', 'informativo', '24h']],
  [/deporte|futbol|fútbol|sport/i, ['deportes', 'sports', 'futbol', 'liga']],
  [/espacio|space|futuro/i, ['ciencia ficcion', 'orbita', 'lunas', 'aurora']],
  [/amor|romántic|romantic/i, ['romance', 'amor', 'verano', 'marea']],
]

/**
 * Needs a row for each genre that comes first in a title of the art index. Without one the mood is
 * undefined, and `JSON.stringify` drops the property.
 */
const moodOfGenre: Record<string, string> = {
  Acción: 'Exciting',
  Aventura: 'Exciting',
  'Ciencia ficción': 'Exciting',
  Comedia: 'Funny',
  Crimen: 'Dark',
  Documental: 'Calm',
  Drama: 'Dramatic',
  Familia: 'Happy',
  Fantasía: 'Happy',
  Misterio: 'Dark',
  Música: 'Happy',
  Romance: 'Romantic',
  Suspense: 'Dark',
  Terror: 'Scary',
}

interface ModelRequest {
  contents: { role?: string; parts: { text: string; inlineData?: { mimeType: string; data: string } }[] }[]
}

/**
 * The generative model. It expands a phrase into search terms, assigns moods to titles, and transcribes any speech as
 * "Órbita baja".
 */
export const modelService: Service = ({ path, query, headers, body }) => {
  // URLs end up in logs, so they mustn't contain the key.
  if (query.has('key')) return refusal(400, 'INVALID_ARGUMENT', 'The key does not belong into the address.')
  if (headers['x-goog-api-key'] !== modelKey) {
    return refusal(400, 'INVALID_ARGUMENT', 'API key not valid. Please pass a valid API key.')
  }
  if (path.at(-1) === 'models') {
    const supportedGenerationMethods = ['generateContent', 'countTokens']
    return json({ models: models.map(name => ({ name: `models/${name}`, supportedGenerationMethods })) })
  }
  // The last part of the path must be exactly a listed name plus the method, such as
  // `gemini-3-pro:generateContent`.
  if (!models.some(name => path.at(-1) === `${name}:generateContent`)) {
    return refusal(404, 'NOT_FOUND', `models/${path.at(-1)} is not found for API version v1beta`)
  }
  const { contents } = JSON.parse(body) as ModelRequest
  // A message without a role counts as the user's.
  if (contents.some(({ role = 'user' }) => !['user', 'model'].includes(role))) {
    return refusal(400, 'INVALID_ARGUMENT', 'Please use a valid role: user, model.')
  }
  // A recording takes precedence over any text beside it. One without data is still treated as
  // speech and gives an empty transcript.
  const spoken = contents.at(-1)!.parts.find(part => part.inlineData)?.inlineData
  if (spoken) return answered(spoken.data ? 'Órbita baja' : '')
  const question = contents
    .at(-1)!
    .parts.map(part => part.text)
    .join('\n')
  // These patterns depend on the wording of the client's prompts, so the two must change together.
  // The `s` flag lets the list or phrase span several lines. A prompt that fits neither pattern is
  // taken as the phrase itself.
  const titles = question.match(/Classify these titles:\s*(\[.*\])/s)?.[1]
  const answer = titles
    ? moodsOf(JSON.parse(titles))
    : termsFor(question.match(/Phrase: "(.*)"/s)?.[1] ?? question)
  return answered(JSON.stringify(answer))
}

const answered = (text: string) =>
  json({
    candidates: [{ content: { role: 'model', parts: [{ text }] }, finishReason: 'STOP', index: 0 }],
    usageMetadata: { promptTokenCount: 200, candidatesTokenCount: 40, totalTokenCount: 240 },
  })

/**
 * The code appears twice, in the body and as the HTTP status, because `json` sets no status of its
 * own.
 */
function refusal(code: number, status: string, message: string) {
  return { ...json({ error: { code, message, status } }), status: code }
}

/** Unusual responses of the model, which tests use as faults: `world.spoil(':generateContent', oddAnswers.noJson)`. */
export const oddAnswers = {
  object: answered('{"terms":["terror"]}'),
  emptyList: answered('[]'),
  noJson: answered('Here are some ideas for tonight:'),
  nothing: json({ promptFeedback: { blockReason: 'OTHER' } }),
  tooManyRequests: refusal(429, 'RESOURCE_EXHAUSTED', 'Resource has been exhausted (e.g. check quota).'),
  silence: { delayMs: 10 * 60_000 },
} satisfies Record<string, Fault>

/** Unusual responses about moods: `world.spoil(':generateContent', oddMoods(titles).unknownMood)`. */
export function oddMoods(titles: string[]) {
  // Starts from the correct answer, so that each variant has a single flaw. Cutting 12 characters
  // from a list ending in `"mood":"Dark"}]` leaves `"mo`, which no longer parses.
  const moods = moodsOf(titles)
  const answer = (odd: unknown) => answered(JSON.stringify(odd))
  return {
    fewerTitles: answer(moods.slice(1)),
    otherSpelling: answer(moods.map(({ title, mood }) => ({ title: `«${title}»`, mood }))),
    unknownMood: answer(moods.map(({ title }) => ({ title, mood: 'Sad' }))),
    brokenOff: answered(JSON.stringify(moods).slice(0, -12)),
  } satisfies Record<string, Fault>
}

/**
 * The first matching row wins, so "terror en el espacio" gives the horror terms. A phrase without
 * a match is split into at most eight lower-case words: "Barcos de vela" becomes `barcos`, `de`,
 * `vela`.
 */
function termsFor(phrase: string): string[] {
  return terms.find(([word]) => word.test(phrase))?.[1] ?? phrase.toLowerCase().split(/\s+/).slice(0, 8)
}

/**
 * Looks for the known title inside the given one, so additions such as a year or a quality label
 * do no harm. Accents must agree, though. An unknown title counts as a drama and is `Dramatic`.
 */
function moodsOf(titles: string[]): { title: string; mood: string }[] {
  return titles.map(title => {
    const known = art.titles.find(other => title.toLowerCase().includes(other.title.toLowerCase()))
    return { title, mood: moodOfGenre[known?.genres[0] ?? 'Drama']! }
  })
}

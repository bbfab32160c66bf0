import type { ModelQuestion } from './generativeModel'

const prompt = `Write down what is said, word for word, in the language that is spoken. It is a search for films, series or television channels, most likely in the language "{{LANGUAGE}}". Return ONLY the words, without quotes. When nothing is said, return nothing.`

/** Asks for the words in a recorded phrase; the sound is encoded in base64. */
export function spokenQuestion(sound: string, mimeType: string, language: string): ModelQuestion {
  const text = prompt.replace('{{LANGUAGE}}', () => language)
  return {
    contents: [{ role: 'user', parts: [{ text }, { inlineData: { mimeType, data: sound } }] }],
    generationConfig: { maxOutputTokens: 2000, temperature: 0, responseMimeType: 'text/plain' },
  }
}

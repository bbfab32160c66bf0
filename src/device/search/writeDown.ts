import { spokenQuestion } from '../../core/search/spokenQuestion'
import type { AiKeyStore } from './AiKeyStore'
import { askModel } from './askModel'

const timeoutMs = 15_000
/** Maximum size of a recording. A few seconds of speech take far less. */
const mostBytes = 2_000_000

/** Transcribes a recorded phrase. Fails if there is no active key. */
export async function writeDown(
  aiKeys: Pick<AiKeyStore, 'getActiveGeminiKey'>,
  sound: Uint8Array,
  mimeType: string,
  language: string,
): Promise<string> {
  if (!(sound instanceof Uint8Array) || sound.length > mostBytes)
    throw new Error('The recording is invalid or too long')
  if (!/^audio\/[\w.-]+$/.test(mimeType) || !/^[\w-]{2,20}$/.test(language)) {
    throw new Error('Invalid audio type or language')
  }
  const key = await aiKeys.getActiveGeminiKey()
  if (!key) throw new Error('There is no key for the model')
  const question = spokenQuestion(Buffer.from(sound).toString('base64'), mimeType, language)
  return (await askModel(key, question, timeoutMs)).trim()
}

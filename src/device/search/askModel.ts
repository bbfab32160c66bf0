import { answerOfModel } from '../../core/search/answerOfModel'
import type { ModelQuestion } from '../../core/search/generativeModel'
import { http } from '../platform/http'

/** Asks the model a question with the user's own key. Errors never contain the key. */
export function askModel(key: string, question: ModelQuestion, timeoutMs: number): Promise<string> {
  const signal = AbortSignal.timeout(timeoutMs)
  return answerOfModel(
    {
      env: process.env,
      key,
      async send(request) {
        // Follows no redirect, because that would pass the key on.
        const response = await http({ ...request, signal, maxRedirects: 0, maxBytes: 1_000_000 })
        return { status: response.status, reply: await response.json() }
      },
    },
    question,
  )
}

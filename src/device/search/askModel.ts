import { answerOfModel } from '../../core/search/answerOfModel'
import type { ModelQuestion } from '../../core/search/generativeModel'
import { http } from '../platform/http'

/** The model's answer to a question that is asked with the user's own key. No error tells the key. */
export function askModel(key: string, question: ModelQuestion, timeoutMs: number): Promise<string> {
  const signal = AbortSignal.timeout(timeoutMs)
  return answerOfModel(
    {
      env: process.env,
      key,
      async send(request) {
        // Whoever is redirected would take the key along.
        const response = await http({ ...request, signal, maxRedirects: 0, maxBytes: 1_000_000 })
        return { status: response.status, reply: await response.json() }
      },
    },
    question,
  )
}

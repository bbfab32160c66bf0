import {
  type ModelQuestion,
  modelRequest,
  refusalOfModel,
  textOfReply,
} from '../../core/search/generativeModel'
import { http } from '../platform/http'

/** The model's answer to a question that is asked with the user's own key. No error tells the key. */
export async function askModel(key: string, question: ModelQuestion, timeoutMs?: number): Promise<string> {
  // Whoever is redirected would take the key along.
  const response = await http({
    ...modelRequest(process.env, key, question),
    timeoutMs,
    maxRedirects: 0,
    maxBytes: 1_000_000,
  })
  const reply = await response.json()
  if (response.status !== 200) throw refusalOfModel(response.status, reply, key)
  return textOfReply(reply)
}

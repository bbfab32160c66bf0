import type { ModelQuestion } from './generativeModel'

export interface ModelRequest {
  url: string
  method: 'GET' | 'POST'
  headers: Record<string, string>
  body?: string
}

export interface ModelAccess {
  env: Record<string, string | undefined>
  key: string
  /** Device and cloud send requests in different ways. */
  send(request: ModelRequest): Promise<{ status: number; reply: unknown }>
}

const usualModel = 'gemini-flash-lite-latest'

/** Replacements for models that are no longer offered, by the old model's name. Kept until the program ends. */
const successors = new Map<string, string>()

/** The model's answer to a question; empty if it gave none. Errors never contain the key. */
export async function answerOfModel(access: ModelAccess, question: ModelQuestion): Promise<string> {
  const wanted = access.env.TELVANE_MODEL_NAME ?? usualModel
  const name = successors.get(wanted) ?? wanted
  let answer = await ask(access, name, question)
  if (answer.status === 404) {
    const successor = newestOfKind(await modelsKnownTo(access), name)
    if (successor) {
      answer = await ask(access, successor, question)
      if (answer.status === 200) successors.set(wanted, successor)
    }
  }
  if (answer.status !== 200) throw refusal(answer.status, answer.reply, access.key)
  return textOfReply(answer.reply)
}

function ask(access: ModelAccess, name: string, question: ModelQuestion) {
  return request(access, `/${encodeURIComponent(name)}:generateContent`, JSON.stringify(question))
}

function request({ env, key, send }: ModelAccess, path: string, body?: string) {
  const { TELVANE_MODEL_API: base = 'https://generativelanguage.googleapis.com/v1beta' } = env
  return send({
    url: `${base}/models${path}`,
    method: body === undefined ? 'GET' : 'POST',
    // The key isn't part of the address, because addresses are logged along the way.
    headers: { 'Content-Type': 'application/json', 'x-goog-api-key': key },
    body,
  })
}

async function modelsKnownTo(access: ModelAccess): Promise<string[]> {
  const { reply } = await request(access, '?pageSize=1000')
  const { models } = (reply ?? {}) as {
    models?: { name?: string; supportedGenerationMethods?: string[] }[]
  }
  if (!Array.isArray(models)) return []
  return models
    .filter(model => model?.supportedGenerationMethods?.includes('generateContent'))
    .map(model => String(model.name).replace(/^models\//, ''))
}

/** Chooses "gemini-3-flash-lite" if "gemini-2.5-flash-lite" is gone, and a final version over its preview. */
function newestOfKind(names: readonly string[], gone: string): string | undefined {
  const byNumber = new Intl.Collator('en', { numeric: true })
  return names
    .filter(name => name !== gone && kindOf(name) === kindOf(gone))
    .sort((a, b) => byNumber.compare(versionOf(b), versionOf(a)) || a.length - b.length)[0]
}

const kindOf = (name: string) => name.replace(/-(?:\d[\d.]*|latest|preview|exp)(?=-|$)/g, '')
const versionOf = (name: string) => /-(\d[\d.]*)/.exec(name)?.[1] ?? ''

interface ModelReply {
  candidates?: { content?: { parts?: { text?: string }[] } }[]
}

function textOfReply(reply: unknown): string {
  const parts = (reply as ModelReply | null)?.candidates?.[0]?.content?.parts
  return Array.isArray(parts) ? parts.map(part => part?.text ?? '').join('') : ''
}

/** An error with the service's own explanation. The key is removed from it. */
function refusal(status: number, reply: unknown, key: string): Error {
  const message = (reply as { error?: { message?: unknown } } | null)?.error?.message
  return new Error(`The model answered ${status}: ${String(message ?? '').replaceAll(key, '…')}`)
}

/*
 * Rewrites a finished reply, whether its body is a string or text in chunks, and keeps its status.
 */
import type { Chunks, Reply } from './server'

/**
 * Formats a reply like older server software: single-byte characters, and arrays as objects, `{"0": {…}, "1": {…}}`.
 */
export function olderReply(reply: Reply): Reply {
  const { headers, body } = reply
  return {
    ...reply,
    headers: { ...headers, 'Content-Type': 'text/html; charset=ISO-8859-1' },
    body: typeof body === 'string' ? latin1(listAsObject(body)) : oneByteLetters(body as Chunks),
  }
}

function listAsObject(json: string): string {
  const value: unknown = json.startsWith('[') ? JSON.parse(json) : undefined
  return Array.isArray(value) ? JSON.stringify({ ...value }) : json
}

/**
 * Collects all chunks first, because a list can't be parsed, and so reshaped, until it is
 * complete.
 */
async function* oneByteLetters(body: Chunks) {
  let text = ''
  for await (const piece of body) text += piece
  yield latin1(listAsObject(text))
}

const latin1 = (text: string) => Buffer.from(text, 'latin1')

import type { HttpResponse } from './http'

/** Decodes the given range of an answer's bytes. */
export type TextOfBytes = (bytes: Buffer, start?: number, end?: number) => string

/**
 * Returns a decoder for a provider's answer. Providers send UTF-8 or older encodings, whatever they declare. Text that
 * makes sense as UTF-8 is decoded as UTF-8, other text with the charset that the server names, or with Windows-1252 if
 * it names none.
 */
export function textReader(contentType = ''): TextOfBytes {
  const older = olderDecoder(/charset\s*=\s*["']?([\w-]+)/i.exec(contentType)?.[1])
  return (bytes, start = 0, end = bytes.length) => {
    const text = bytes.toString('utf8', start, end)
    return isOlder(text) ? older.decode(bytes.subarray(start, end)) : text
  }
}

export const textOfBytes = textReader()

/**
 * Returns the text of a provider's answer. Invalid characters are replaced, so that a single one doesn't make the whole
 * answer unusable.
 */
export async function textOfAnswer({
  headers,
  bytes,
}: Pick<HttpResponse, 'headers' | 'bytes'>): Promise<string> {
  return textReader(headers['content-type'])(Buffer.from(await bytes())).replace(/^\ufeff/, '')
}

/**
 * True if text that was decoded as UTF-8 is really in an older encoding: it contains characters beyond ASCII, and all
 * of them are invalid. A UTF-8 name that was cut in the middle of a character usually contains valid ones as well.
 */
const isOlder = (text: string) => text.includes('\ufffd') && !/[^\0-\x7f\ufffd]/.test(text)

function olderDecoder(charset = 'windows-1252') {
  const western = new TextDecoder('windows-1252')
  try {
    const named = new TextDecoder(charset)
    return named.encoding.startsWith('utf') ? western : named
  } catch {
    return western
  }
}

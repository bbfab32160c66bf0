import type { HttpResponse } from './http'

/** Decodes some of an answer's bytes as text. */
export type TextOfBytes = (bytes: Buffer, start?: number, end?: number) => string

/**
 * Providers send UTF-8 or older encodings, whatever they declare. Text that makes sense as UTF-8 is UTF-8; otherwise it
 * is in the charset that the server names, or else in the western European one.
 */
export function textReader(contentType = ''): TextOfBytes {
  const older = olderDecoder(/charset\s*=\s*["']?([\w-]+)/i.exec(contentType)?.[1])
  return (bytes, start = 0, end = bytes.length) => {
    const text = bytes.toString('utf8', start, end)
    return isOlder(text) ? older.decode(bytes.subarray(start, end)) : text
  }
}

export const textOfBytes = textReader()

/** One invalid character must not spoil all the others. */
export async function textOfAnswer({
  headers,
  bytes,
}: Pick<HttpResponse, 'headers' | 'bytes'>): Promise<string> {
  return textReader(headers['content-type'])(Buffer.from(await bytes())).replace(/^\ufeff/, '')
}

/** Only ASCII and invalid characters: a UTF-8 name that was cut in the middle of a character has valid ones, too. */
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

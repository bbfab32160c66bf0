/*
 * Answers a call with a file from disk: the whole of it, one byte range as 206, or 416 when the
 * range lies beyond the end. The size is read first, because the range is cut to it and each of
 * the three answers reports it.
 */
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { Call, Reply } from './server'

/** Sends a file, or the requested range of it. */
export async function fileReply(
  { headers }: Call,
  path: string,
  type: string,
  allowsRanges = true,
): Promise<Reply> {
  const { size } = await stat(path)
  const common = { 'Content-Type': type, ...(allowsRanges && { 'Accept-Ranges': 'bytes' }) }
  const range = allowsRanges ? rangeOf(headers.range, size) : 'none'
  if (range === 'none') {
    return {
      headers: { ...common, 'Content-Length': String(size) },
      body: createReadStream(path),
    }
  }
  if (range === 'outside') return { status: 416, headers: { ...common, 'Content-Range': `bytes */${size}` } }
  const { start, end } = range
  return {
    status: 206,
    headers: {
      ...common,
      'Content-Length': String(end - start + 1),
      'Content-Range': `bytes ${start}-${end}/${size}`,
    },
    body: createReadStream(path, { start, end }),
  }
}

/** Reads a `Range` header. `end` is the position of the last byte, as in the header. */
function rangeOf(
  header: string | undefined,
  size: number,
): { start: number; end: number } | 'none' | 'outside' {
  // Several ranges or another unit don't match, so the whole file is sent.
  const [, first, last] = header?.match(/^bytes=(\d*)-(\d*)$/) ?? []
  if (!first && !last) return 'none'
  // Without a first position, the number counts from the end: `bytes=-500` of 2,000 bytes gives
  // 1500 to 1999.
  const start = first ? Number(first) : Math.max(0, size - Number(last))
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start <= end ? { start, end } : 'outside'
}

import type { ByteRange } from './ByteSource'

/**
 * The first range in a "Range" header, for a source of `size` bytes. The range may lie outside the source. Undefined if
 * the header can't be parsed, which counts as having none.
 */
export function parseRangeHeader(header: string | undefined, size: number): Required<ByteRange> | undefined {
  const [, first] = /^bytes=([^,]*)/.exec(header?.trim() ?? '') ?? []
  const [, from, to] = /^\s*(\d*)\s*-\s*(\d*)\s*$/.exec(first ?? '') ?? []
  if (from) return { start: Number(from), end: to ? Math.min(Number(to), size - 1) : size - 1 }
  const lastBytes = Number(to)
  return lastBytes > 0 ? { start: Math.max(0, size - lastBytes), end: size - 1 } : undefined
}

import type { ByteRange } from './ByteSource'

/**
 * The first range that a header "Range" asks for, of `size` bytes; undefined for one that is not understood, which
 * counts as none. It may lie outside of what there is.
 */
export function parseRangeHeader(header: string | undefined, size: number): Required<ByteRange> | undefined {
  const [, first] = /^bytes=([^,]*)/.exec(header?.trim() ?? '') ?? []
  const [, from, to] = /^\s*(\d*)\s*-\s*(\d*)\s*$/.exec(first ?? '') ?? []
  if (from) return { start: Number(from), end: to ? Math.min(Number(to), size - 1) : size - 1 }
  const lastBytes = Number(to)
  return lastBytes > 0 ? { start: Math.max(0, size - lastBytes), end: size - 1 } : undefined
}

import type { StreamItem } from '../../core/catalog'
import { ImportError } from '../../core/sources/importProblems'
import type { HttpResponse } from '../platform/http'
import { textReader } from '../platform/textOfBytes'
import { JsonObjectScanner } from './JsonObjectScanner'

/** Anything longer isn't a record, and may never end. */
const largestRecordBytes = 4 * 2 ** 20

/**
 * Yields a list's items in batches while it arrives. If the response ends normally but the list is incomplete, yields
 * the remaining items before throwing. If the connection breaks, throws immediately, so the items of the unfinished
 * batch are lost.
 */
export async function* itemBatches(
  { body, headers }: Pick<HttpResponse, 'body' | 'headers'>,
  itemOf: (record: unknown) => StreamItem | null,
  size: number,
): AsyncGenerator<StreamItem[]> {
  const waiting: StreamItem[] = []
  const scanner = new JsonObjectScanner(record => {
    const item = itemOf(record)
    if (item) waiting.push(item)
  }, textReader(headers['content-type']))
  for await (const bytes of body) {
    scanner.push(bytes)
    if (scanner.bytesWithoutEnd > largestRecordBytes)
      throw new ImportError('oddAnswer', 'The response is not a list of records')
    while (waiting.length >= size) yield waiting.splice(0, size)
  }
  const isWhole = scanner.end()
  if (waiting.length > 0) yield waiting
  if (!isWhole) throw new ImportError('cutOff', 'The list is incomplete')
}

import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { StreamItem } from '../../core/catalogue'
import { logImport } from '../../core/importLog'
import { HttpError } from '../platform/http'
import { JsonObjectScanner } from './JsonObjectScanner'

type ItemReader = (record: unknown) => StreamItem | null

const mebibyte = 1_048_576
/** What a small device can hold of one kind. */
const largestMebibytes = 150

/** The items of a downloaded list. One that broke off, is no list or is too large has none. */
export async function itemsOfFile(path: string, itemOf: ItemReader): Promise<StreamItem[]> {
  const mebibytes = Math.floor((await stat(path)).size / mebibyte)
  if (mebibytes > largestMebibytes) {
    logImport(
      `⚠️ XtreamParser: "${path}" (${mebibytes} MB > ${largestMebibytes} MB) — se omite para evitar OOM.`,
    )
    return []
  }
  const items: StreamItem[] = []
  const scanner = scannerInto(items, itemOf)
  // In pieces: a text of this size costs more time and memory than all that is in it.
  for await (const bytes of createReadStream(path, { highWaterMark: mebibyte })) scanner.push(bytes)
  return scanner.isWholeList ? items : []
}

/** The items of a list while it arrives. Fails when it breaks off; what came before has been handed out. */
export async function* itemBatches(
  body: AsyncIterable<Uint8Array>,
  itemOf: ItemReader,
  size: number,
): AsyncGenerator<StreamItem[]> {
  const waiting: StreamItem[] = []
  const scanner = scannerInto(waiting, itemOf)
  for await (const bytes of body) {
    scanner.push(bytes)
    while (waiting.length >= size) yield waiting.splice(0, size)
  }
  if (waiting.length > 0) yield waiting
  if (!scanner.isWholeList) throw new HttpError('answer', 'The list broke off')
}

function scannerInto(items: StreamItem[], itemOf: ItemReader) {
  return new JsonObjectScanner(json => {
    const item = itemOf(parsed(json))
    if (item) items.push(item)
  })
}

/** One broken record costs no other. */
function parsed(json: Buffer): unknown {
  try {
    return JSON.parse(json.toString())
  } catch {
    return null
  }
}

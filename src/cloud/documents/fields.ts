import { CloudError } from '../../core/account/cloudError'
import type { Fields, FieldValue } from '../../core/account/documents'

const maxBytes = 64 * 1024
const maxDepth = 10
export const fieldName = /^[A-Za-z]\w{0,99}$/

type Stored = null | boolean | number | string | Stored[] | { [name: string]: Stored }

/** Checks fields sent by a device, and replaces `serverTime` in them with `now`. */
export function checkedFields(given: unknown, now: Date): Fields {
  if (!isMap(given)) throw invalid('The fields must be a map')
  return checkedMap(given, now, 0)
}

export function writeFields(fields: Fields): string {
  const text = JSON.stringify(toStored(fields))
  if (Buffer.byteLength(text) > maxBytes) throw invalid(`A document can have at most ${maxBytes} bytes`)
  return text
}

export function readFields(text: string): Fields {
  return fromStored(JSON.parse(text)) as Fields
}

/** Maps are merged field by field, everything else is replaced. */
export function mergeFields(old: Fields, added: Fields): Fields {
  const merged = { ...old }
  for (const [name, value] of Object.entries(added)) {
    const known = merged[name]
    merged[name] = isMap(known) && isMap(value) ? mergeFields(known as Fields, value as Fields) : value
  }
  return merged
}

function checkedMap(given: object, now: Date, depth: number): Fields {
  const entries = Object.entries(given).map(([name, value]) => {
    if (!fieldName.test(name)) throw invalid(`Invalid field name: "${name.slice(0, 100)}"`)
    return [name, checkedValue(value, now, depth + 1)] as const
  })
  return Object.fromEntries(entries)
}

function checkedValue(value: unknown, now: Date, depth: number): FieldValue {
  if (depth > maxDepth) throw invalid('The fields are nested too deeply')
  if (value === null || typeof value === 'boolean' || typeof value === 'string') return value
  if (typeof value === 'number' && Number.isFinite(value)) return value
  if (value instanceof Date && !Number.isNaN(value.getTime())) return value
  if (Array.isArray(value)) return value.map(entry => checkedValue(entry, now, depth + 1))
  if (isMap(value)) return '$time' in value ? now : checkedMap(value, now, depth)
  throw invalid(`A field can't contain this ${typeof value}`)
}

function toStored(value: FieldValue): Stored {
  if (value instanceof Date) return { $date: value.getTime() }
  if (Array.isArray(value)) return value.map(toStored)
  if (!isMap(value)) return value as Stored
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [name, toStored(inner as FieldValue)]),
  )
}

function fromStored(value: Stored): FieldValue {
  if (Array.isArray(value)) return value.map(fromStored)
  if (value === null || typeof value !== 'object') return value
  if ('$date' in value) return new Date(value.$date as number)
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, fromStored(inner)]))
}

function isMap(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date)
}

function invalid(message: string) {
  return new CloudError('documents', 'invalid-argument', message)
}

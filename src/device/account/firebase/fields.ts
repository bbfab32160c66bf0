/*
 * Converts document fields between the player's form and the SDK's. Both directions call
 * themselves for nested objects and build new ones, leaving their input unchanged.
 */
import type { Fields, FieldValue } from '../../../core/account/documents'

/** A time as the service returns it. */
interface Timestamp {
  toDate(): Date
}

/** Converts fields for the SDK. `time` is the SDK's placeholder for the service's own time. */
export function toFirestore(fields: Fields, time: object): Record<string, unknown> {
  const convert = (value: FieldValue): unknown => {
    // A Date has no entries of its own, so converting it as a nested object would leave {}.
    if (value === null || typeof value !== 'object' || value instanceof Date) return value
    if (Array.isArray(value)) return value.map(convert)
    // Only the key counts: whatever `$time` holds is dropped.
    return '$time' in value ? time : toFirestore(value as Fields, time)
  }
  return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, convert(value)]))
}

export function fromFirestore(stored: Record<string, unknown>): Fields {
  return Object.fromEntries(Object.entries(stored).map(([name, value]) => [name, fieldOf(value)]))
}

function fieldOf(value: unknown): FieldValue {
  if (value === null || typeof value !== 'object') return value as FieldValue
  if (Array.isArray(value)) return value.map(fieldOf)
  // Must precede the last line, which would take a timestamp apart like a nested object.
  if (typeof (value as Timestamp).toDate === 'function') return (value as Timestamp).toDate()
  return fromFirestore(value as Record<string, unknown>)
}

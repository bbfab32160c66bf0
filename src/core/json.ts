import { textOf } from './catalog'

/** Decoded JSON from outside, before its fields have been checked. */
export type JsonObject = Record<string, unknown>

export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Any field as a trimmed string; empty if it is missing. */
export const fieldText = (value: unknown): string => textOf(value ?? null).trim()

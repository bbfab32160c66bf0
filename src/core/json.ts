import { textOf } from './catalog'

/** Decoded JSON from outside, before anybody has checked its fields. */
export type JsonObject = Record<string, unknown>

export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Any field as a text without blanks around it; empty when it is missing. */
export const fieldText = (value: unknown): string => textOf(value ?? null).trim()

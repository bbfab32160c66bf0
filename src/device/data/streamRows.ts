import { type ListedItem, type StreamItem, type StreamType, streamTypes } from '../../core/catalog'
import { foldAccents } from '../../core/titles/clean'
import type { Connection } from './connection'

export const typeNumber = (type: StreamType) => streamTypes.indexOf(type)

export const typeOfNumber = (number: number): StreamType => streamTypes[number] ?? 'live'

/** Groups that only differ in case or surrounding whitespace count as one. */
export const groupKey = (categoryName: string) => categoryName.trim().toLowerCase()

/** The searchable form of a name, without case or accents. */
export const nameKey = (name: string) => foldAccents(name.normalize().toLowerCase())

/** Hash of an address. An index of hashes is small, and few addresses share one. */
export const addressHash = (url: string): number => textHash(url.trim())

export function textHash(text: string): number {
  let hash = 0x811c9dc5
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193)
  return hash | 0
}

type Flag = 'isAdultContent' | 'isArabic' | 'isFavorite'
export type StreamRow = Omit<StreamItem, 'type' | Flag> & Record<'type' | Flag, number>

/** Selects current rows only, not those of a running import or a deleted list. */
export const selectStreams = `
  SELECT StreamItem.id, Edition.providerId, Edition.type, StreamItem.name, url, StreamGroup.name AS categoryName, logo,
    countryCode, languageTag, qualityTag, resolution, bitrate, currentProgram, isAdultContent, isArabic, isFavorite,
    lastWatched, positionInSeconds, additionalInfoJson, rawData
  FROM StreamItem
  CROSS JOIN StreamGroup ON StreamGroup.id = StreamItem.groupId
  CROSS JOIN Edition ON Edition.id = StreamGroup.editionId AND Edition.state = 'current'`

export function toStreamItem(row: StreamRow): StreamItem {
  return {
    ...row,
    type: typeOfNumber(row.type),
    isAdultContent: row.isAdultContent === 1,
    isArabic: row.isArabic === 1,
    isFavorite: row.isFavorite === 1,
  }
}

/** Reads the items that match the SQL condition, in list order. Includes editions that aren't current. */
export function listedItems(
  connection: Connection,
  condition: string,
  ...values: unknown[]
): (ListedItem & { id: number })[] {
  const sql = `SELECT StreamItem.id, StreamItem.name, url, StreamGroup.name AS categoryName, Edition.type
    FROM StreamItem
    CROSS JOIN StreamGroup ON StreamGroup.id = StreamItem.groupId
    CROSS JOIN Edition ON Edition.id = StreamGroup.editionId
    WHERE ${condition} ORDER BY StreamItem.id`
  const rows = connection.all<Omit<ListedItem, 'type'> & { id: number; type: number }>(sql, ...values)
  return rows.map(row => ({ ...row, type: typeOfNumber(row.type) }))
}

export const insertStream = `
  INSERT INTO StreamItem (
    id, groupId, name, url, logo, countryCode, languageTag, qualityTag, resolution, bitrate, currentProgram,
    isAdultContent, isArabic, isFavorite, lastWatched, positionInSeconds, additionalInfoJson, rawData,
    addressHash, nameKey
  ) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`

/** The values for `insertStream`. */
export function streamValues(item: StreamItem, id: number, groupId: number): unknown[] {
  return [
    id,
    groupId,
    item.name,
    item.url,
    item.logo,
    item.countryCode,
    item.languageTag,
    item.qualityTag,
    item.resolution,
    item.bitrate,
    item.currentProgram,
    item.isAdultContent ? 1 : 0,
    item.isArabic ? 1 : 0,
    item.isFavorite ? 1 : 0,
    item.lastWatched,
    item.positionInSeconds,
    item.additionalInfoJson,
    item.rawData,
    addressHash(item.url),
    nameKey(item.name),
  ]
}

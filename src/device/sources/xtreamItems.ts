import { accountPlaceholders } from '../../core/addresses/accounts'
import { fileEnding } from '../../core/addresses/fileEnding'
import {
  type ImportedKind,
  newStreamItem,
  type StreamItem,
  setAdditionalInfo,
  textOf,
} from '../../core/catalog'
import { isAdultByFlagOrText, isAdultByText } from '../../core/titles/adult'
import { descriptionFromExtras, extrasFromXtreamRecord, streamedRecordFields } from '../../core/titles/extras'
import { givenName } from '../../core/titles/givenName'
import { titleTagsOf } from '../../core/titles/tags'
import { remembered } from './remembered'

export interface RecordSource {
  providerId: number
  kind: ImportedKind
  /** "http://host:8080/" */
  streamBase: string
  /** Group names by the ids used in records. */
  groups: Map<string, string>
}

type Record = { [field: string]: unknown }

/** What differs between normal imports and those for devices with little memory. */
interface Reading {
  /** The group name for items without a group. */
  group: string
  keepsNameless: boolean
  /** The first of these fields that isn't empty is the picture. */
  pictures: string[]
  extras(record: Record): ReturnType<typeof extrasFromXtreamRecord>
}

const wholeList: { [kind in ImportedKind]: Reading } = {
  live: { group: 'Live TV', pictures: ['stream_icon'], keepsNameless: true, extras: extrasFromXtreamRecord },
  movie: {
    group: 'Movies',
    pictures: ['stream_icon', 'cover'],
    keepsNameless: true,
    extras: extrasFromXtreamRecord,
  },
  series: {
    group: 'Series',
    pictures: ['cover', 'stream_icon'],
    keepsNameless: true,
    extras: extrasFromXtreamRecord,
  },
}

const streamed = (group: string, fields = streamedRecordFields): Reading => ({
  group,
  pictures: ['stream_icon', 'cover'],
  keepsNameless: false,
  extras: record => extrasFromXtreamRecord(record, fields),
})

const streamedList: { [kind in ImportedKind]: Reading } = {
  // The only extra field kept for channels is the id by which programme guides find them.
  live: streamed('live', { tvg_id: streamedRecordFields.tvg_id! }),
  movie: streamed('movie'),
  series: streamed('series'),
}

const addresses = {
  live: { path: 'live', id: 'stream_id', extension: 'ts' },
  movie: { path: 'movie', id: 'stream_id', extension: 'mp4' },
  series: { path: 'series', id: 'series_id', extension: 'ts' },
}

/**
 * Returns a function that turns the records of one list into catalog items. It returns null for anything that isn't a
 * record and, if `whileStreaming`, for records without a name.
 */
export function xtreamItemReader(
  { providerId, kind, streamBase, groups }: RecordSource,
  { whileStreaming = false } = {},
): (record: unknown) => StreamItem | null {
  const reading = (whileStreaming ? streamedList : wholeList)[kind]
  const { path, id, extension } = addresses[kind]
  const { user, password } = accountPlaceholders(providerId)
  const base = `${streamBase}${path}/${user}/${password}/`
  const isAdultGroup = remembered((categoryName: string) => isAdultByText({ name: '', categoryName }))

  return value => {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return null
    const record = value as Record
    const name = givenName(fieldText(record, 'name'))
    if (!name && !reading.keepsNameless) return null

    const categoryName =
      groups.get(fieldText(record, 'category_id')) ?? fieldText(record, 'category_name', reading.group)
    const ending = kind === 'series' ? extension : fileEnding(record.container_extension, extension)
    const extras = reading.extras(record)
    const item = newStreamItem({
      name,
      categoryName,
      providerId,
      type: kind,
      url: `${base}${fieldText(record, id)}.${ending}`,
      logo: pictureOf(record, reading.pictures),
      isAdultContent: isAdultByFlagOrText(record.is_adult === 1 || isAdultGroup(categoryName), {
        name,
        categoryName: '',
        description: descriptionFromExtras(extras),
      }),
      ...titleTagsOf(name, categoryName),
    })
    setAdditionalInfo(item, extras)
    return item
  }
}

function fieldText(record: Record, field: string, missing = ''): string {
  const value = record[field]
  return value == null ? missing : textOf(value)
}

function pictureOf(record: Record, fields: string[]): string {
  for (const field of fields) {
    const picture = fieldText(record, field).trim()
    if (picture) return picture
  }
  return ''
}

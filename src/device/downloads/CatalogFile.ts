/*
 * Keeps the records of all downloads as a JSON list in one file. Saving goes through a
 * `StateFile`, which gets its text from a callback over the caller's downloads, so the class holds
 * no records itself. Loading checks each record with `read` and hands the usable ones to the
 * caller. Folder paths are worked out anew for each written record and are not read back.
 */
import { copyFile } from 'node:fs/promises'
import type { DownloadAsset, KeptEpisode, OfflineDownloadStatus } from '../../core/downloads/downloadAsset'
import { fieldText, isJsonObject } from '../../core/json'
import { log } from '../../core/log'
import { localTime, timeOfLocal } from '../../core/time/localTime'
import { readIfThere, StateFile } from '../platform/files'

/**
 * A record with any other status is loaded as 'failed'.
 */
const statuses: readonly string[] = ['queued', 'downloading', 'completed', 'failed', 'cancelled']

/** A download's id is also the name of its folder, so only plain names are allowed. */
export const isPlainName = (name: string) => /^\w[\w-]*$/.test(name)

/**
 * Stores the records of all downloads in one file. If some can't be read, loads the others and keeps a copy of the
 * file.
 */
export class CatalogFile {
  readonly #path: string
  readonly #folderOf: (assetId: string) => string
  readonly #file: StateFile

  constructor(path: string, folderOf: (assetId: string) => string, downloads: () => Iterable<DownloadAsset>) {
    this.#path = path
    this.#folderOf = folderOf
    // The text is built when the callback runs, so it contains the downloads as they are at that
    // moment.
    this.#file = new StateFile(path, () =>
      JSON.stringify(
        Array.from(downloads(), asset => this.#written(asset)),
        null,
        2,
      ),
    )
  }

  save(): Promise<void> {
    return this.#file.save()
  }

  flush(): Promise<void> {
    return this.#file.flush()
  }

  async load(): Promise<DownloadAsset[]> {
    const content = await readIfThere(this.#path)
    // Without content there is nothing to preserve either, so no copy is made.
    if (!content) return []
    const downloads: DownloadAsset[] = []
    let isWhole = true
    try {
      const records: unknown = JSON.parse(content.toString())
      // Valid JSON that isn't a list is handled by the catch below, just like broken JSON: nothing
      // is loaded and the file is copied.
      if (!Array.isArray(records)) throw new Error('not a list')
      for (const record of records) {
        const asset = isJsonObject(record) ? read(record) : undefined
        if (asset) downloads.push(asset)
        else isWhole = false
      }
    } catch (error) {
      log.warn('[Downloads] catalog:', error)
      isWhole = false
    }
    // Copies the file, because the next save would lose the unreadable records.
    if (!isWhole) await copyFile(this.#path, `${this.#path}.unreadable-${Date.now()}`)
    // Reached only once any copy is complete, so a caller that saves after loading can't overwrite
    // the file first. If copying fails, loading fails too.
    return downloads
  }

  /**
   * Lists the fields one by one, so a new field of `DownloadAsset` must be added both here and in
   * `read`, or it is lost after a restart.
   */
  #written(asset: DownloadAsset) {
    const { assetId, title, sourceUrl, streamType, streamId, providerId, status } = asset
    const { expectedBytes, downloadedBytes, progress, chunkCount, lastError, isAdult, episode } = asset
    const directoryPath = this.#folderOf(assetId)
    return {
      assetId,
      title,
      sourceUrl,
      streamType,
      streamId,
      providerId,
      directoryPath,
      manifestPath: `${directoryPath}/manifest.json`,
      status,
      createdAt: localTime(asset.createdAtMs),
      updatedAt: localTime(asset.updatedAtMs),
      expectedBytes,
      downloadedBytes,
      progress,
      chunkCount,
      lastError,
      isAdult,
      episode,
    }
  }
}

/**
 * Missing fields get defaults, and an unknown status or stream type is replaced. Only an id that
 * isn't a plain name, or a number field holding something other than a number, rejects the whole
 * record.
 */
function read(record: Record<string, unknown>): DownloadAsset | undefined {
  const text = (key: string, missing = '') => (record[key] == null ? missing : String(record[key]))
  const assetId = text('assetId')
  // The id becomes a folder name, so one such as "../x" must not get any further.
  if (!isPlainName(assetId)) return undefined
  // Cleared by `number` while the fields below are read, so it is meaningful only after `asset`
  // has been built.
  let isSound = true
  // Null counts as missing. The text "5" still gives 5, but marks the record as unsound.
  const number = <Missing>(key: string, missing: Missing): number | Missing => {
    const value = record[key]
    if (value == null) return missing
    if (typeof value !== 'number') isSound = false
    return Number(value)
  }
  // Cuts off decimals, so 12.9 becomes 12, and passes a default of null through unchanged.
  // `progress` uses `number` instead, to keep its decimals.
  const whole = <Missing>(key: string, missing: Missing) => {
    const value = number(key, missing)
    return typeof value === 'number' ? Math.trunc(value) : value
  }
  const status = text('status')
  const streamType = text('streamType')
  const asset: DownloadAsset = {
    assetId,
    title: text('title'),
    sourceUrl: text('sourceUrl'),
    streamType: streamType === 'movie' || streamType === 'series' ? streamType : 'unknown',
    streamId: whole('streamId', 0),
    providerId: whole('providerId', null),
    status: statuses.includes(status) ? (status as OfflineDownloadStatus) : 'failed',
    createdAtMs: timeOfLocal(text('createdAt')),
    updatedAtMs: timeOfLocal(text('updatedAt')),
    expectedBytes: whole('expectedBytes', null),
    downloadedBytes: whole('downloadedBytes', 0),
    progress: number('progress', 0),
    chunkCount: whole('chunkCount', 0),
    lastError: record.lastError == null ? null : text('lastError'),
    // If this is unknown, the parental lock applies.
    isAdult: record.isAdult !== false,
    episode: readEpisode(record.episode),
  }
  return isSound ? asset : undefined
}

/**
 * An episode without its three keys becomes null, which doesn't reject the download it belongs to.
 * An episode number of "3.7" is read as 3, and an unreadable one as 0.
 */
export function readEpisode(value: unknown): KeptEpisode | null {
  if (!isJsonObject(value)) return null
  const { seriesKey, seasonKey, id, title, episodeNumber, containerExtension, plot } = value
  if (!fieldText(seriesKey) || !fieldText(seasonKey) || !fieldText(id)) return null
  return {
    seriesKey: fieldText(seriesKey),
    seasonKey: fieldText(seasonKey),
    id: fieldText(id),
    title: fieldText(title),
    episodeNumber: Math.trunc(Number(episodeNumber)) || 0,
    containerExtension: fieldText(containerExtension),
    plot: fieldText(plot) || null,
  }
}

import { isCloudError } from '../../core/account/cloudError'
import type { StreamType, WatchProgressRecord } from '../../core/catalog'
import { type Clock, systemClock } from '../../core/clock'
import { log } from '../../core/log'
import { type Preferences, textPreference } from '../../core/preferences'
import type { Cloud } from '../account/cloud'

const queueKey = 'watch_progress_sync_queue_v1'
const itemsPerCall = 20
const flushIntervalMs = 25_000
const retryDelayMs = 20_000
const longestAddress = 2000

/** In the cloud's format, with positions in whole seconds. */
interface ProgressItem {
  streamId: string
  episodeId: string
  seasonNumber: number
  lastPosition: number
  totalDuration: number
  name: string
  logo: string | null
  type: StreamType
  isFinished: boolean
  updatedAtMs: number
}

/**
 * `uid` is the user who watched: another user of the device must not get this progress. Progress without a `uid` goes
 * to whoever is signed in.
 */
interface QueuedItem extends ProgressItem {
  uid?: string
}

type ProgressCloud = Pick<Cloud, 'call' | 'currentUser' | 'progressEveryMs'>

/** Sends progress to the account of the user who watched, in order, when there is a connection. */
export class WatchProgressSync {
  readonly #preferences: Preferences
  readonly #cloud: ProgressCloud
  readonly #clock: Clock
  #queue: QueuedItem[] = []
  #isStarted = false
  #isSending = false
  #notBefore = 0

  constructor(preferences: Preferences, cloud: ProgressCloud, clock = systemClock) {
    this.#preferences = preferences
    this.#cloud = cloud
    this.#clock = clock
  }

  /** Loads the queue left by earlier runs, and starts sending it regularly. */
  start() {
    if (this.#isStarted) return
    this.#isStarted = true
    this.#queue = readQueue(textPreference(this.#preferences, queueKey))
    this.#clock.every(flushIntervalMs, () => void this.flush())
  }

  async enqueue(record: WatchProgressRecord) {
    this.start()
    const item = toItem(record, this.#clock.now(), this.#cloud.currentUser?.uid)
    const older = this.#queue.findIndex(other => progressKey(other) === progressKey(item))
    if (older < 0) this.#queue.push(item)
    else this.#queue[older] = item
    await this.#save()
    void this.flush()
  }

  async flush() {
    if (this.#isSending || !this.#queue.length || this.#clock.now() < this.#notBefore) return
    this.#isSending = true
    try {
      const user = this.#cloud.currentUser?.uid
      const sent = this.#queue.filter(({ uid }) => !uid || uid === user).slice(0, itemsPerCall)
      if (!sent.length) return
      await this.#send(sent)
      // Keeps items that have replaced a sent one in the meantime, because they are newer.
      this.#queue = this.#queue.filter(item => !sent.includes(item))
      // After a full batch, more items are probably waiting, so there is no extra pause.
      const pauseMs = sent.length < itemsPerCall ? (this.#cloud.progressEveryMs ?? 0) : 0
      this.#notBefore = this.#clock.now() + pauseMs
      await this.#save()
    } catch {
      this.#notBefore = this.#clock.now() + retryDelayMs
    } finally {
      this.#isSending = false
    }
  }

  /**
   * Sends items, dropping those that the cloud rejects as invalid: they would be rejected every time, and block all
   * others.
   */
  async #send(queued: QueuedItem[]): Promise<void> {
    const items = queued.map(({ uid, ...item }) => item)
    try {
      await this.#cloud.call('syncWatchProgress', { items }, { timeoutMs: 60_000 })
    } catch (error) {
      if (!isCloudError(error) || error.code !== 'invalid-argument') throw error
      if (queued.length === 1)
        return log.warn(`[WatchProgressSync] "${items[0]!.name}" was refused: ${error}`)
      const half = Math.ceil(queued.length / 2)
      await this.#send(queued.slice(0, half))
      await this.#send(queued.slice(half))
    }
  }

  #save() {
    return this.#preferences.set(queueKey, JSON.stringify(this.#queue))
  }
}

const progressKey = (item: QueuedItem) => `${item.uid ?? ''}|${item.streamId}|${item.episodeId}`

function toItem(record: WatchProgressRecord, updatedAtMs: number, uid?: string): QueuedItem {
  return {
    streamId: record.streamId,
    episodeId: record.episodeId ?? '',
    seasonNumber: record.seasonNumber ?? 0,
    lastPosition: record.position,
    totalDuration: record.duration,
    name: record.name,
    logo: addressOfLogo(record.logo),
    type: record.type,
    isFinished: record.isFinished ?? false,
    updatedAtMs,
    uid,
  }
}

/** Drops overlong addresses: some providers send the picture itself instead of its address. */
const addressOfLogo = (logo: string | null | undefined) =>
  logo && logo.length <= longestAddress ? logo : null

function readQueue(stored: string | undefined): QueuedItem[] {
  try {
    const items: unknown = JSON.parse(stored || '[]')
    return Array.isArray(items) ? items.filter(item => item && typeof item === 'object').map(readItem) : []
  } catch {
    return []
  }
}

/** Reads an item that may be from an earlier version: missing values get harmless defaults. */
function readItem(stored: Record<string, unknown>): QueuedItem {
  const text = (value: unknown) => (value === undefined || value === null ? undefined : String(value))
  const whole = (value: unknown) => Math.trunc(Number(value) || 0)
  return {
    streamId: text(stored.streamId) ?? '',
    episodeId: text(stored.episodeId) ?? '',
    seasonNumber: whole(stored.seasonNumber),
    lastPosition: whole(stored.lastPosition),
    totalDuration: whole(stored.totalDuration),
    name: text(stored.name) ?? '',
    logo: addressOfLogo(text(stored.logo)),
    type: (text(stored.type) ?? 'unknown') as StreamType,
    isFinished: stored.isFinished === true,
    updatedAtMs: whole(stored.updatedAtMs),
    uid: text(stored.uid),
  }
}

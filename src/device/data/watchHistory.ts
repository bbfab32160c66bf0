import type { StreamType, WatchHistory, WatchProgressRecord } from '../../core/catalog'
import type { ResumeProgress } from './api'
import type { Connection } from './connection'
import { typeNumber, typeOfNumber } from './streamRows'

const mostRecords = 500
const defaultLimit = 200
/** From here on nobody resumes: what is left are the credits. */
const watchedPercent = 95

type WatchHistoryRow = Omit<WatchHistory, 'type' | 'isFinished'> & { type: number; isFinished: number }

function records(connection: Connection, rest: string, ...values: unknown[]): WatchHistory[] {
  return connection.all<WatchHistoryRow>(`SELECT * FROM WatchHistory ${rest}`, ...values).map(row => ({
    ...row,
    type: typeOfNumber(row.type),
    isFinished: row.isFinished === 1,
  }))
}

const newestFirst = 'ORDER BY updatedAt DESC, id DESC'
const limitOf = (limit: number) => (limit > 0 ? limit : defaultLimit)

export async function saveWatchProgress(connection: Connection, record: WatchProgressRecord) {
  const values = {
    ...record,
    episodeId: record.episodeId ?? '',
    seasonNumber: record.seasonNumber ?? 0,
    displayName: record.displayName ?? null,
    logo: record.logo ?? null,
    position: Math.floor(record.position),
    duration: Math.floor(record.duration),
    type: typeNumber(record.type),
    isFinished: record.isFinished ? 1 : 0,
  }
  await connection.writeTxn(() => {
    // The order tells what was watched last, also after the clock was wrong.
    const newest = connection.get<{ at: number | null }>('SELECT max(updatedAt) AS at FROM WatchHistory')?.at
    const updatedAt = Math.max(connection.clock.now(), (newest ?? 0) + 1)
    connection.run(
      `INSERT INTO WatchHistory (
         providerId, streamId, episodeId, seasonNumber, type, name, displayName, logo,
         lastPosition, totalDuration, isFinished, updatedAt
       ) VALUES (
         @providerId, @streamId, @episodeId, @seasonNumber, @type, @name, @displayName, @logo,
         max(@position, 0), max(@duration, 0), @isFinished, @updatedAt
       )
       ON CONFLICT (providerId, streamId, episodeId) DO UPDATE SET
         seasonNumber = @seasonNumber, type = @type, name = @name, displayName = @displayName, logo = @logo,
         lastPosition = iif(@position >= 1, @position, lastPosition),
         totalDuration = iif(@duration >= 1, @duration, totalDuration),
         isFinished = @isFinished, updatedAt = @updatedAt`,
      { ...values, updatedAt },
    )
    connection.run(
      `DELETE FROM WatchHistory WHERE id IN (SELECT id FROM WatchHistory ${newestFirst} LIMIT -1 OFFSET ${mostRecords})`,
    )
  })
}

export function findWatchHistoryForStream(connection: Connection, streamId: string, providerId: number) {
  return records(connection, `WHERE streamId = ? AND providerId = ? ${newestFirst}`, streamId, providerId)
}

export async function deleteWatchHistoryForStream(
  connection: Connection,
  streamId: string,
  providerId: number,
) {
  const sql = 'DELETE FROM WatchHistory WHERE streamId = ? AND providerId = ?'
  await connection.writeTxn(() => connection.run(sql, streamId, providerId))
}

export async function clearWatchHistory(connection: Connection) {
  await connection.writeTxn(() => connection.run('DELETE FROM WatchHistory'))
}

export function getRecentWatchHistoryByType(
  connection: Connection,
  type: StreamType,
  limit: number,
  providerId: number,
) {
  const rest = `WHERE type = ? AND providerId = ? ${newestFirst} LIMIT ?`
  return records(connection, rest, typeNumber(type), providerId, limitOf(limit))
}

export function getRecentWatchHistoryForAllProviders(
  connection: Connection,
  type: StreamType,
  limit: number,
) {
  return records(connection, `WHERE type = ? ${newestFirst} LIMIT ?`, typeNumber(type), limitOf(limit))
}

export function getRecentWatchHistory(connection: Connection) {
  return records(connection, `WHERE isFinished = 0 ${newestFirst} LIMIT ${defaultLimit}`)
}

/** A key may name a stream or an episode. Of a series, whose episodes share its key, the newest record counts. */
export function getResumeProgress(
  connection: Connection,
  keys: string[],
  providerId: number,
): ResumeProgress[] {
  const wanted = new Set(keys.map(key => key.trim()).filter(Boolean))
  if (!wanted.size) return []
  const found = new Map<string, ResumeProgress>()
  for (const record of records(
    connection,
    `WHERE providerId = ? AND isFinished = 0 ${newestFirst}`,
    providerId,
  )) {
    const { lastPosition, totalDuration } = record
    if (totalDuration < 1 || lastPosition <= 0 || lastPosition * 100 >= totalDuration * watchedPercent)
      continue
    for (const key of [record.streamId, record.episodeId]) {
      if (!wanted.has(key) || found.has(key)) continue
      const watchedFraction = lastPosition / totalDuration
      found.set(key, { key, watchedFraction, remainingSeconds: totalDuration - lastPosition })
    }
  }
  return [...found.values()]
}

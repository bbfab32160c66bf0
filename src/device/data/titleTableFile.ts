import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { deserialize, serialize } from 'node:v8'
import type { TitleKind } from '../../core/catalog'
import { readIfThere, replaceFile } from '../platform/files'
import type { Connection } from './connection'
import { currentEditions } from './editions'
import { log } from './log'
import { currentTitles } from './titleIndex'
import { type TitleTable, TitleTableBuilder } from './titleTable'

export type TitleTables = Record<TitleKind, TitleTable>

/** Grows with every change of what a table is made of. */
const format = 1

const fileOf = (folder: string, providerId: number) => join(folder, `title_table_${providerId}.bin`)

/** Names what is stored of a provider now. The time tells it from one of the same number in an earlier store. */
function catalogOf(connection: Connection, providerId: number): string {
  const sql = 'SELECT createdAt FROM IptvProvider WHERE id = ?'
  const createdAt = connection.get<{ createdAt: number }>(sql, providerId)?.createdAt
  return [format, providerId, createdAt, ...currentEditions(connection, providerId)].join('/')
}

/** After an import a large catalog takes some seconds; what comes of it is kept for the next start. */
export async function prepareTitleTables(
  connection: Connection,
  folder: string,
  providerId: number,
): Promise<TitleTables> {
  const catalog = catalogOf(connection, providerId)
  const kept = await readTables(folder, providerId, catalog)
  if (kept) return kept
  const builders = { movie: new TitleTableBuilder('movie'), series: new TitleTableBuilder('series') }
  for await (const titles of currentTitles(connection, folder, providerId)) {
    for (const { id, name, type } of titles)
      if (type === 'movie' || type === 'series') builders[type].add(id, name)
  }
  const tables = { movie: builders.movie.build(), series: builders.series.build() }
  await replaceFile(fileOf(folder, providerId), serialize({ catalog, tables })).catch(error =>
    log(`⚠️ titles of provider ${providerId} are prepared anew at the next start: ${error}`),
  )
  return tables
}

/** Nothing when there are none of this catalog. */
async function readTables(
  folder: string,
  providerId: number,
  catalog: string,
): Promise<TitleTables | undefined> {
  try {
    const content = await readIfThere(fileOf(folder, providerId))
    const stored = content && deserialize(content)
    return stored?.catalog === catalog ? stored.tables : undefined
  } catch (error) {
    log(`⚠️ titles of provider ${providerId} are prepared anew: ${error}`)
  }
}

export async function removeTitleTables(folder: string, providerId: number) {
  await rm(fileOf(folder, providerId), { force: true })
}

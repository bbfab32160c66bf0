/*
 * Builds a store as each earlier version left it, with one film, its group and its watch record,
 * then opens it with the current `Connection` and reads everything back through the current
 * queries. The inserts written out here name just columns of the first version, so they fit every
 * starting point.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import { Connection } from './connection'
import { numbersOf } from './editions'
import { schemaVersions } from './schema'
import { items } from './store.fixture'
import { insertStream, streamValues } from './streamRows'
import { findStreamsPage } from './streams'
import { Titles } from './titles'
import { getResumeProgress } from './watchHistory'

/**
 * With ten versions, this gives 1 to 9: 0 would be a store without tables, and 10 needs no
 * upgrade.
 */
const earlier = schemaVersions.map((_, index) => index).slice(1)

test.each(earlier)('a store of version %d keeps its list, favourites and history', async version => {
  const file = join(temporaryFolder(), 'store.db')
  const old = new Database(file)
  for (const sql of schemaVersions.slice(0, version)) old.exec(sql)
  // Tells the upgrade which steps are done; at 0, it would create existing tables again and fail.
  old.pragma(`user_version = ${version}`)
  const [first] = numbersOf(1)
  old.exec(`INSERT INTO Edition (providerId, type, state) VALUES (1, 1, 'current')`)
  old.exec(`INSERT INTO StreamGroup (id, editionId, name, key) VALUES (${first}, 1, 'Cine', 'cine')`)
  const [film] = items(1, { name: 'Marea (2018)', isFavorite: true })
  old.prepare(insertStream).run(...streamValues(film!, first, first))
  old
    .prepare(
      `INSERT INTO WatchHistory (providerId, streamId, episodeId, seasonNumber, type, name, lastPosition,
        totalDuration, isFinished, updatedAt) VALUES (1, ?, '', 0, 1, 'Marea', 50, 100, 0, 1)`,
    )
    .run(film!.url)
  old.close()

  const connection = new Connection({ file, maxSizeMiB: 64, isTvDevice: false })
  onTestFinished(() => connection.close())
  expect(findStreamsPage(connection, { providerId: 1, type: 'movie', limit: 9 })).toMatchObject([
    { name: film!.name, isFavorite: true },
  ])
  expect(getResumeProgress(connection, [film!.url], 1)).toMatchObject([{ watchedFraction: 0.5 }])
  // No title keys were inserted, so the search has to cope with an edition that came without them.
  const titles = [{ names: ['Marea'], year: 2018 }]
  expect(await new Titles(connection).best({ providerId: 1, type: 'movie', titles })).toMatchObject(
    [film!.url].map(url => ({ url })),
  )
})

// importFloor.js ADDRESS …: a minimal import, for comparison with `importProcess.js`. Only downloads each list, parses
// it in one go and writes its rows.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { StreamItem } from '../src/core/catalog'
import { http } from '../src/device/platform/http'
import { itemBatches } from '../src/device/sources/itemBatches'
import { ListAccounts } from '../src/device/sources/ListAccounts'
import { PlaylistParser } from '../src/device/sources/PlaylistParser'
import { xtreamItemReader } from '../src/device/sources/xtreamItems'
import { timed } from './measurement'
import { plainInsert } from './plainInsert'

const folder = mkdtempSync(join(tmpdir(), 'player-bench-'))
process.once('exit', () => rmSync(folder, { recursive: true, force: true }))

const addresses = process.argv.slice(2)
let ms = 0
for (const [i, url] of addresses.entries()) {
  const isPlaylist = url.endsWith('.m3u')
  // Prepares the rows with the real parsers before the clock starts. The timed part then downloads
  // the same list a second time.
  const items = await (isPlaylist ? playlistItems(url) : accountItems(url))
  ms += await timed(async () => {
    const text = await (await http({ url })).text()
    // The result is dropped, because only the time of splitting or parsing counts. The rows
    // inserted below are those prepared above.
    if (isPlaylist) text.split('\n')
    else JSON.parse(text)
    plainInsert(join(folder, `plain${i}.db`), items)
  })
}
// Must remain the last line printed, as that is the one `import.bench.ts` parses.
console.log(JSON.stringify({ ms }))
// Ends the process even if connections are still open, and triggers the deletion of the folder.
process.exit()

async function playlistItems(url: string): Promise<StreamItem[]> {
  const parser = new PlaylistParser(1, new ListAccounts(1, url))
  // Feeds the parser chunk by chunk as the bytes arrive; `end` comes before `take`, once there is
  // no more input.
  for await (const bytes of (await http({ url })).body) parser.push(bytes)
  parser.end()
  return parser.take()
}

async function accountItems(url: string): Promise<StreamItem[]> {
  // Any other ending counts as live, which covers `get_live_streams`.
  const kind = url.endsWith('get_series') ? 'series' : url.endsWith('get_vod_streams') ? 'movie' : 'live'
  const read = xtreamItemReader({
    providerId: 1,
    kind,
    streamBase: 'http://line.example/',
    groups: new Map(),
  })
  const items: StreamItem[] = []
  // The spread passes each item as an argument, and an engine accepts only so many, so a whole
  // list must not arrive as one batch.
  for await (const batch of itemBatches(await http({ url }), read, 10_000)) items.push(...batch)
  return items
}

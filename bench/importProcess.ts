// importProcess.js KIND ADDRESS [USER PASSWORD], where KIND is "m3u", "phone" or "tv": imports a list twice: first to
// measure how long that takes, then to measure how long paging and searching take during an import. Runs as a separate
// process, so that its peak memory can be measured, too.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type IptvProvider, newProvider } from '../src/core/catalog'
import { LocalDatabase } from '../src/device/data/localDatabase'
import { AccountStore } from '../src/device/platform/accounts'
import { openDirectories } from '../src/device/platform/directories'
import { SecretStore } from '../src/device/platform/secrets'
import { SourcesService } from '../src/device/sources/SourcesService'
import { timed } from './measurement'

export interface ImportFigures {
  ms: number
  items: number
  peakMegabytes: number
  /** From the end of the import until its titles can be found. */
  titlesMs: number
  /** Slowest page and slowest name search while the same list is imported again. */
  slowestPageMs: number
  slowestSearchMs: number
}

const [kind, address = '', user, password] = process.argv.slice(2)
const folder = mkdtempSync(join(tmpdir(), 'player-bench-'))
process.once('exit', () => rmSync(folder, { recursive: true, force: true }))
console.info = () => {}

const isTvDevice = kind === 'tv'
const directories = openDirectories(folder)
const secrets = new SecretStore(directories.root)
const database = new LocalDatabase({ directories, secrets, isTvDevice })
await database.init()
const { data } = database
const accounts = new AccountStore(secrets)
const sources = new SourcesService({ database, accounts })
const provider = await data.saveProvider(
  kind === 'm3u'
    ? newProvider({ isM3u: true, name: 'Large', m3uUrl: address })
    : newProvider({
        isM3u: false,
        name: 'Large',
        xtreamBaseUrl: address,
        xtreamUser: user,
        xtreamPassword: password,
      }),
)

const importOnce = { m3u: importPlaylist, phone: importAccount, tv: streamAccount }[kind as 'phone']
const ms = await timed(() => importOnce(provider))
// Every window makes this call after loading the catalog. It also starts preparing the keys by which titles are found;
// `titlesMs` measures how long that takes.
await data.restoreCategoryCacheForProvider(provider.id)
const titles = [{ names: ['El relojero'] }]
const titlesMs = await timed(() => data.findTitles({ providerId: provider.id, type: 'movie', titles }))
const counts = await data.countStreamsByType(provider.id)
const reads = await readWhile(importOnce(provider))
const figures: ImportFigures = {
  ms,
  items: counts.live + counts.movie + counts.series,
  titlesMs,
  peakMegabytes: process.resourceUsage().maxRSS / 1024,
  ...reads,
}
console.log(JSON.stringify(figures))
process.exit()

async function importPlaylist({ id }: IptvProvider) {
  const playlist = (await sources.openPlaylist(id))!
  await playlist.download(() => {})
  await playlist.store()
  playlist[Symbol.dispose]()
}

async function importAccount({ id }: IptvProvider) {
  const account = await openAccount(id)
  for (const type of ['live', 'series', 'movie'] as const) {
    await account.download(type)
    await account.store(type)
  }
  await account.finish()
  account[Symbol.dispose]()
}

async function streamAccount({ id }: IptvProvider) {
  const account = await openAccount(id)
  await account.streamAllKinds()
  account[Symbol.dispose]()
}

async function openAccount(providerId: number) {
  const account = (await sources.openAccount(providerId))!
  await account.authenticate()
  await account.fetchCategories()
  return account
}

async function readWhile(work: Promise<void>) {
  let isDone = false
  work.finally(() => {
    isDone = true
  })
  const type = 'movie'
  const [group] = await data.getDistinctCategories(provider.id, type)
  let slowestPageMs = 0
  let slowestSearchMs = 0
  while (!isDone) {
    const page = await timed(() => data.findStreamsPage({ providerId: provider.id, type, group, limit: 120 }))
    const search = await timed(() =>
      data.searchItems({ providerId: provider.id, kinds: [type], phrase: 'relojero', limit: 80 }),
    )
    slowestPageMs = Math.max(slowestPageMs, page)
    slowestSearchMs = Math.max(slowestSearchMs, search)
    await new Promise(resolve => setTimeout(resolve, 50))
  }
  return { slowestPageMs, slowestSearchMs }
}

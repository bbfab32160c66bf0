import { RpcTarget } from 'capnweb'
import type { Account } from '../../core/addresses/accounts'
import type { StreamItem, StreamType } from '../../core/catalog'
import type { ArrivingItems, CatalogWriter } from '../data/catalogWriter'
import { HttpError, type HttpResponse, http } from '../platform/http'
import { textReader } from '../platform/textOfBytes'
import type { PlaylistError, PlaylistImport } from './api'
import { ImportRun } from './ImportRun'
import { ListAccounts } from './ListAccounts'
import { PlaylistParser } from './PlaylistParser'
import { reportSometimes } from './progress'
import type { ImportTools } from './XtreamImport'

export interface PlaylistSource {
  providerId: number
  url: string
  /** What the last import knew of the accounts in the list. */
  account?: Account
}

const largestBytes = 2 ** 30
/** A stream or some other endless answer shows itself by then: no list begins with so much else. */
const firstEntryWithinBytes = 2 ** 20

const lessThan = 0x3c
const batchSize = 2000
const kinds: StreamType[] = ['live', 'movie', 'series']

export class M3uImport extends RpcTarget implements PlaylistImport {
  readonly #source: PlaylistSource
  readonly #writer: CatalogWriter
  readonly #saveAccount: (account: Account) => Promise<void>
  readonly #run: ImportRun
  /** What has come and is not shown yet. */
  readonly #items: ArrivingItems
  readonly #groups = new Map(kinds.map(kind => [kind, new Set<string>()]))

  constructor(
    source: PlaylistSource,
    { writer, onEnd }: ImportTools,
    saveAccount: (account: Account) => Promise<void>,
  ) {
    super()
    this.#source = source
    this.#writer = writer
    this.#saveAccount = saveAccount
    this.#items = writer.replaceCatalog(source.providerId)
    this.#run = new ImportRun(async () => {
      await this.#items.discard()
      onEnd()
    })
  }

  download(onProgress: (fraction: number) => void) {
    return this.#run.step(async () => {
      try {
        const account = await this.#write(reportSometimes(onProgress))
        if (account && this.#items.written > 0) await this.#saveAccount(account)
        return this.#items.written
      } catch (error) {
        this.#run.signal.throwIfAborted()
        throw playlistError(error)
      }
    })
  }

  /** Answers the account that the list gave away. */
  async #write(progress: (fraction: number) => void): Promise<Account | undefined> {
    const { providerId, url, account } = this.#source
    const response = await http({
      url,
      signal: this.#run.signal,
      headersTimeoutMs: 20_000,
      chunkTimeoutMs: 120_000,
      maxBytes: largestBytes,
      onProgress: (received, total) => total && progress(Math.min(received / total, 1)),
    })
    refuseUnlessPlaylist(response)
    const accounts = new ListAccounts(providerId, url, account)
    const parser = new PlaylistParser(providerId, accounts, textReader(response.headers['content-type']))
    let received = 0
    for await (const bytes of response.body) {
      if (received === 0 && bytes[0] === lessThan) throw new Refusal('blocked', 'The answer is a web page')
      received += bytes.length
      parser.push(bytes)
      if (parser.waiting >= batchSize) await this.#put(parser.take())
      if (received > firstEntryWithinBytes && !parser.hasEntries) break
    }
    parser.end()
    await this.#put(parser.take())
    return accounts.account
  }

  async #put(items: StreamItem[]) {
    if (items.length > 0) await this.#items.put(items)
    for (const { type, categoryName } of items) this.#groups.get(type)?.add(categoryName.trim())
  }

  store() {
    return this.#run.step(async () => {
      const { providerId } = this.#source
      await this.#items.finish()
      for (const [kind, groups] of this.#groups) {
        // The empty name is none, but without any name the groups of a kind that is gone would stay.
        await this.#writer.replaceCategoriesForProvider(providerId, kind, groups.add(''))
      }
      await this.#writer.finishImport(providerId)
    })
  }

  [Symbol.dispose]() {
    this.#run[Symbol.dispose]()
  }
}

class Refusal extends Error implements PlaylistError {
  readonly code: PlaylistError['code']

  constructor(code: PlaylistError['code'], message: string) {
    super(message)
    this.code = code
  }
}

function refuseUnlessPlaylist(response: HttpResponse) {
  const { status, headers } = response
  if (status === 200 && !headers['content-type']?.toLowerCase().includes('text/html')) return
  response.close()
  if (status !== 200) throw new Refusal('failed', `parseM3UToItems HTTP ${status}`)
  throw new Refusal('blocked', 'The answer is a web page')
}

function playlistError(error: unknown): PlaylistError {
  if (error instanceof Refusal) return error
  // What is no failure of the download is one of the store.
  const code = !(error instanceof HttpError)
    ? 'unsaved'
    : error.kind === 'connection'
      ? 'unreachable'
      : 'failed'
  return new Refusal(code, String(error))
}

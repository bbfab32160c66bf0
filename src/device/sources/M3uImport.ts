import { RpcTarget } from 'capnweb'
import type { Account } from '../../core/addresses/accounts'
import type { StreamItem } from '../../core/catalogue'
import type { CatalogueWriter } from '../data/catalogueWriter'
import { HttpError, type HttpResponse, http } from '../platform/http'
import type { ImportedKind, PlaylistError, PlaylistImport } from './api'
import { ImportRun } from './ImportRun'
import { PlaylistParser } from './PlaylistParser'
import { report, reportSometimes } from './progress'
import type { ImportTools } from './XtreamImport'

export interface PlaylistSource {
  providerId: number
  url: string
  /** The account that the address holds. */
  account?: Account
}

const largestBytes = 2 ** 30
/** A stream or some other endless answer shows itself by then: no list begins with so much else. */
const firstEntryWithinBytes = 2 ** 20

const kinds: ImportedKind[] = ['live', 'movie', 'series']

export class M3uImport extends RpcTarget implements PlaylistImport {
  readonly #source: PlaylistSource
  readonly #writer: CatalogueWriter
  readonly #saveAccount: (account: Account) => Promise<void>
  readonly #run: ImportRun
  #items: StreamItem[] = []

  constructor(
    source: PlaylistSource,
    { writer, onEnd }: ImportTools,
    saveAccount: (account: Account) => Promise<void>,
  ) {
    super()
    this.#source = source
    this.#writer = writer
    this.#saveAccount = saveAccount
    this.#run = new ImportRun(onEnd)
  }

  download(onProgress: (fraction: number) => void) {
    return this.#run.step(async () => {
      try {
        const parser = await this.#parse(reportSometimes(onProgress))
        this.#items = parser.end()
        if (parser.account) await this.#saveAccount(parser.account)
        return this.#items.length
      } catch (error) {
        this.#run.signal.throwIfAborted()
        throw playlistError(error)
      }
    })
  }

  async #parse(progress: (fraction: number) => void): Promise<PlaylistParser> {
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
    const parser = new PlaylistParser(providerId, account)
    let received = 0
    for await (const bytes of response.body) {
      if (received === 0 && bytes[0] === 0x3c) throw new Refusal('blocked', 'The answer is a web page')
      received += bytes.length
      parser.push(bytes)
      if (received > firstEntryWithinBytes && !parser.hasEntries) break
    }
    return parser
  }

  store(onProgress: (stored: number, total: number) => void) {
    return this.#run.step(async () => {
      const { providerId } = this.#source
      const items = this.#items
      this.#items = []
      await this.#writer.replaceStreamsForProvider(providerId, items, report(onProgress))
      for (const kind of kinds) {
        const groups = new Set(items.filter(item => item.type === kind).map(item => item.categoryName.trim()))
        groups.delete('')
        if (groups.size > 0) await this.#writer.replaceCategoriesForProvider(providerId, kind, groups)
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
  const unreachable = error instanceof HttpError && error.kind === 'connection'
  return new Refusal(unreachable ? 'unreachable' : 'failed', String(error))
}

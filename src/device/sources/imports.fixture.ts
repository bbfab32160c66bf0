import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { type IptvProvider, newProvider, type StreamItem, type StreamType } from '../../core/catalog'
import { type Clock, systemClock } from '../../core/clock'
import { CatalogWriter } from '../data/catalogWriter'
import { Connection } from '../data/connection'
import { DataService } from '../data/dataService'
import { AccountStore, takeAccountsFrom } from '../platform/accounts'
import { openDirectories } from '../platform/directories'
import { SecretStore } from '../platform/secrets'
import { temporaryFolder } from '../platform/temporaryFolder.fixture'
import type { SourcesApi } from './api'
import { keepFormats } from './keepFormats'
import { M3uImport } from './M3uImport'
import { XtreamImport } from './XtreamImport'

/** A database, and imports that run in this thread and write to it. */
export function openImports({ isTvDevice = false, clock = systemClock as Clock } = {}) {
  const directories = openDirectories(temporaryFolder())
  const store = {
    file: join(directories.documents, 'store.db'),
    maxSizeMiB: 512,
    isTvDevice,
    documents: directories.documents,
  }
  const connection = new Connection(store)
  const secrets = new SecretStore(directories.root)
  const accounts = new AccountStore(secrets)
  takeAccountsFrom(accounts)
  const data = new DataService(connection, secrets, directories.documents)
  const writer = new CatalogWriter(store)
  onTestFinished(async () => {
    await writer.close()
    connection.close()
  })

  const tools = () => ({ writer, onEnd: () => {}, clock })
  const sources: SourcesApi = {
    async openPlaylist(providerId) {
      const provider = await data.getProviderById(providerId)
      if (!provider?.m3uUrl) return null
      const source = { providerId, url: provider.m3uUrl, account: await accounts.read(providerId) }
      return new M3uImport(source, tools(), account => accounts.write(providerId, account))
    },
    async openAccount(providerId) {
      const provider = await data.getProviderById(providerId)
      if (!provider?.xtreamPassword) return null
      const stored = await data.countStreamsByType(providerId)
      const source = { providerId, server: provider.xtreamBaseUrl!, stored }
      return new XtreamImport(source, tools(), keepFormats(accounts, providerId))
    },
    fetchXtreamExpiry: async () => null,
    accountProblem: async () => undefined,
  }

  return {
    data,
    sources,
    addPlaylist: (m3uUrl: string) => data.saveProvider(newProvider({ isM3u: true, name: 'Lista', m3uUrl })),
    addAccount: ({ server, user, password }: { server: string; user: string; password: string }) =>
      data.saveProvider(
        newProvider({
          isM3u: false,
          name: 'Cuenta',
          xtreamBaseUrl: server,
          xtreamUser: user,
          xtreamPassword: password,
        }),
      ),
    /** All stored items of a kind. */
    items: (provider: IptvProvider, type: StreamType): Promise<StreamItem[]> =>
      data.findStreamsPage({ providerId: provider.id, type, limit: 10_000 }),
  }
}

import { RpcTarget } from 'capnweb'
import { keep, serveThread, startThread } from '../platform/remote'
import type { Secrets } from '../platform/secrets'
import { Connection, type StoreOptions } from './connection'
import { DataService } from './dataService'
import { mendTables } from './mendTables'
import type { TitleKeysThread } from './titleKeysThread'
import { retireUnfinishedImports } from './upkeep'

/** The service of the database thread: opens the store and returns its `DataService`. */
export class DatabaseThread extends RpcTarget {
  #connection?: Connection

  async open(options: StoreOptions, secrets: Secrets): Promise<DataService> {
    const connection = new Connection(options)
    try {
      mendTables(connection.db)
      await retireUnfinishedImports(connection)
    } catch (error) {
      connection.close()
      throw error
    }
    this.#connection = connection
    return new DataService(connection, keep(secrets), options.documents, edition =>
      makeKeysInThread(options, edition),
    )
  }

  async close() {
    this.#connection?.close()
  }
}

/**
 * Makes the title keys of an edition in a separate thread: reading 200,000 names takes seconds, and the database thread
 * must keep answering requests.
 */
async function makeKeysInThread(options: StoreOptions, edition: number) {
  const { service, stop } = startThread<TitleKeysThread>('titleKeys', { isTvDevice: options.isTvDevice })
  try {
    await service.make(options, edition)
  } finally {
    void stop()
  }
}

await serveThread(new DatabaseThread())

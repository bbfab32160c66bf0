import { RpcTarget } from 'capnweb'
import { serveThread } from '../platform/remote'
import type { Secrets } from '../platform/secrets'
import { Connection, type StoreOptions } from './connection'
import { DataService } from './dataService'
import { retireUnfinishedImports } from './upkeep'

/** What the database thread serves until it has a store. */
export class DatabaseThread extends RpcTarget {
  #connection?: Connection

  async open(options: StoreOptions, secrets: Secrets): Promise<DataService> {
    const connection = new Connection(options)
    try {
      await retireUnfinishedImports(connection)
    } catch (error) {
      connection.close()
      throw error
    }
    this.#connection = connection
    // Arguments are only lent for the length of the call.
    const kept = (secrets as Secrets & { dup?: () => Secrets }).dup?.() ?? secrets
    return new DataService(connection, kept, options.documents)
  }

  async close() {
    this.#connection?.close()
  }
}

await serveThread(new DatabaseThread())

import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { RpcTarget } from 'capnweb'
import { builtEntry, serveThread } from '../platform/remote'
import type { Secrets } from '../platform/secrets'
import { Connection, type StoreOptions } from './connection'
import { DataService } from './dataService'
import type { PrepareTables } from './titles'
import type { TitleTask } from './titleThread'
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
    return new DataService(connection, kept, options.documents, prepareTitlesAside(options))
  }

  async close() {
    this.#connection?.close()
  }
}

/** Large catalogs take seconds and much memory: in a thread that ends with it nobody notices. */
function prepareTitlesAside(store: StoreOptions): PrepareTables {
  return async providerId => {
    const task: TitleTask = { store: { ...store }, providerId }
    const thread = new Worker(builtEntry('titles'), { workerData: task })
    const ended = once(thread, 'exit').then(() => {
      throw new Error('The titles could not be prepared.')
    })
    const [tables] = await Promise.race([once(thread, 'message'), ended])
    return tables
  }
}

await serveThread(new DatabaseThread())

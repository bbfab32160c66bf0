import { parentPort, workerData } from 'node:worker_threads'
import { Connection, type StoreOptions } from './connection'
import { prepareTitleTables } from './titleTableFile'

/** What the thread is started with. */
export interface TitleTask {
  store: StoreOptions
  providerId: number
}

const { store, providerId } = workerData as TitleTask
const connection = new Connection(store)
parentPort!.postMessage(await prepareTitleTables(connection, store.documents, providerId))
connection.close()

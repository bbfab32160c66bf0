import { parentPort, workerData } from 'node:worker_threads'
import { Connection, type StoreOptions } from './connection'
import { prepareTitleTables, type TitleTables } from './titleTableFile'

/** What the thread is started with. */
export interface TitleTask {
  store: StoreOptions
  providerId: number
}

const { store, providerId } = workerData as TitleTask
const connection = new Connection(store)
const tables = await prepareTitleTables(connection, store.documents, providerId)
parentPort!.postMessage(tables, largeBuffersOf(tables))
connection.close()

/** Handed over instead of copied. Small ones may lie in memory that they share with others. */
function largeBuffersOf({ movie, series }: TitleTables): ArrayBuffer[] {
  const values = [movie, series].flatMap(table => Object.values(table).flatMap(part => Object.values(part)))
  const buffers = values.flatMap(value => (ArrayBuffer.isView(value) ? (value.buffer as ArrayBuffer) : []))
  return [...new Set(buffers)].filter(buffer => buffer.byteLength > 2 ** 16)
}

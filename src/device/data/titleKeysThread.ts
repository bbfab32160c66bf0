import { RpcTarget } from 'capnweb'
import { serveThread } from '../platform/remote'
import { Connection, type StoreOptions } from './connection'
import { makeTitleKeys } from './titleKeys'

/** Reads the names of new items, so that the database thread stays responsive. Ends when that is done. */
export class TitleKeysThread extends RpcTarget {
  async make(options: StoreOptions, edition: number) {
    const connection = new Connection(options)
    try {
      await makeTitleKeys(connection, edition)
    } finally {
      connection.close()
    }
  }
}

await serveThread(new TitleKeysThread())

import { RpcTarget } from 'capnweb'
import { serveThread } from '../platform/remote'
import { Connection, type StoreOptions } from './connection'
import { makeTitleKeys } from './titleKeys'

/** Makes the title keys of an edition in a thread of its own, so that the database thread stays responsive. */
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

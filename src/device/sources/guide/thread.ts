import { workerData } from 'node:worker_threads'
import { RpcTarget } from 'capnweb'
import { type Accounts, takeAccountsFrom } from '../../platform/accounts'
import { serveThread } from '../../platform/remote'
import { type GuideOptions, GuideService } from './GuideService'

/** The services of the guide's thread. Windows only get `guide`; the other methods are for use inside the device. */
export class GuideThread extends RpcTarget {
  readonly #guide = new GuideService(workerData as GuideOptions)

  get guide() {
    return this.#guide
  }

  takeAccounts(accounts: Accounts) {
    takeAccountsFrom(accounts)
  }
}

await serveThread(new GuideThread())

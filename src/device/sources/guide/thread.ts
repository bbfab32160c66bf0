import { workerData } from 'node:worker_threads'
import { RpcTarget } from 'capnweb'
import { type Accounts, takeAccountsFrom } from '../../platform/accounts'
import { serveThread } from '../../platform/remote'
import { type GuideOptions, GuideService } from './GuideService'

/** What the guide's thread serves. Its methods stay inside the device; windows get `guide` alone. */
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

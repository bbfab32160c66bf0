import { workerData } from 'node:worker_threads'
import { CloudService } from '../../cloud/CloudService'
import { Door } from '../../cloud/Door'
import { pagesOf } from '../../cloud/pages'
import { portOf, servePages } from '../../cloud/pages/server'
import { identityProviderOf } from '../../cloud/settings'
import { serveThread } from '../platform/remote'

export interface CloudThreadData {
  /** The database of the device's own cloud. */
  file: string
}

let pages: Promise<string> | undefined

const service = new CloudService({
  file: (workerData as CloudThreadData).file,
  // Sessions never expire, so a wrong clock can't sign out the device's owner.
  sessionLifeMs: Infinity,
  identityProvider: identityProviderOf(process.env),
  /** Starts serving the web pages when a link to them is first requested. Only this machine can open them. */
  pagesAddress() {
    pages ??= servePages(pagesOf(service), { host: '127.0.0.1', port: 0 }).then(
      server => `http://127.0.0.1:${portOf(server)}`,
    )
    return pages
  },
})

await serveThread(new Door(service, 'this device'))

import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { MessageChannel, type MessagePort, parentPort, Worker } from 'node:worker_threads'
import { newMessagePortRpcSession, type RpcTarget } from 'capnweb'
import { log } from '../../core/log'

export { Listeners, relay, Subscription } from '../../core/listeners'

/**
 * Starts the built `NAME.js` as a thread and connects to its service. Calls made before the thread has loaded wait for
 * it.
 */
export function startThread<Service>(
  name: string,
  options: { data?: unknown; onExit?: (code: number) => void; isTvDevice?: boolean } = {},
) {
  const { port1, port2 } = new MessageChannel()
  const worker = new Worker(builtEntry(name), {
    workerData: options.data,
    // A TV has little memory: there, short-lived objects share a quarter of the usual space.
    resourceLimits: options.isTvDevice ? { maxYoungGenerationSizeMb: 12 } : undefined,
  })
  worker.postMessage(port2, [port2])
  const service = newMessagePortRpcSession(port1 as unknown as globalThis.MessagePort) as unknown as Service
  // When the thread ends, the connection is closed: pending calls fail instead of waiting for ever.
  port1.once('close', () => port1.dispatchEvent(new MessageEvent('message', { data: null })))
  // Never stops a thread that is still loading: the JavaScript engine can't handle that.
  const isThere = new Promise<void>(resolve => {
    worker.once('message', resolve)
    worker.once('exit', () => resolve())
  })
  worker.once('error', error => log.error(`The thread "${name}" died:`, error))
  if (options.onExit) worker.once('exit', options.onExit)
  return {
    service,
    worker,
    async stop() {
      await isThere
      port1.close()
      await worker.terminate()
    },
  }
}

/** The thread's side of `startThread`. */
export async function serveThread(service: RpcTarget) {
  const [port] = (await once(parentPort!, 'message')) as [MessagePort]
  newMessagePortRpcSession(port as unknown as globalThis.MessagePort, service)
  setImmediate(() => parentPort!.postMessage('here'))
}

/** Keeps an object or callback from another thread, which would otherwise only be valid during the call. */
export const keep = <Lent>(lent: Lent): Lent => (lent as { dup?: () => Lent } | undefined)?.dup?.() ?? lent

/** Built processes and threads are all in one folder; tests and measurements use the newest build. */
export function builtEntry(name: string): string {
  const here = fileURLToPath(import.meta.url)
  const [, root, build = 'device'] = /^(.*)\/(?:dist\/(device-[^/]+)|dist|src\/device)\//.exec(here)!
  return `${root}/dist/${build}/${name}.js`
}

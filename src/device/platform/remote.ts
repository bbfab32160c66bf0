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
    // A TV has little memory, so the space for short-lived objects is limited to a quarter of the usual size.
    resourceLimits: options.isTvDevice ? { maxYoungGenerationSizeMb: 12 } : undefined,
  })
  worker.postMessage(port2, [port2])
  const service = newMessagePortRpcSession(port1 as unknown as globalThis.MessagePort) as unknown as Service
  // When the thread ends, the connection is closed: pending calls fail instead of waiting for ever.
  port1.once('close', () => port1.dispatchEvent(new MessageEvent('message', { data: null })))
  // `stop` waits for this: the JavaScript engine can't handle a thread that is stopped while it is still loading.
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

/** Serves calls in a thread that `startThread` has started. */
export async function serveThread(service: RpcTarget) {
  const [port] = (await once(parentPort!, 'message')) as [MessagePort]
  newMessagePortRpcSession(port as unknown as globalThis.MessagePort, service)
  setImmediate(() => parentPort!.postMessage('here'))
}

/** Duplicates an argument of a remote call, so that it can be kept: the original is only valid during the call. */
export const keep = <Lent>(lent: Lent): Lent => (lent as { dup?: () => Lent } | undefined)?.dup?.() ?? lent

/** The file of a built process or thread. All are in the same folder; tests and measurements use the newest build. */
export function builtEntry(name: string): string {
  const here = fileURLToPath(import.meta.url)
  const [, root, build = 'device'] = /^(.*)\/(?:dist\/(device-[^/]+)|dist|src\/device)\//.exec(here)!
  return `${root}/dist/${build}/${name}.js`
}

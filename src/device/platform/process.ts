import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import type { Socket } from 'node:net'
import { RpcSession, type RpcTarget, type RpcTransportWithCustomEncoding } from 'capnweb'
import { log } from '../../core/log'
import { builtEntry } from './remote'

/** A message that contains a call. Other messages on the same channel, such as those with sockets, are ignored. */
interface Call {
  call: unknown
}

/** Sends calls over the channel between a process and its parent; bytes are sent as they are. */
class ProcessTransport implements RpcTransportWithCustomEncoding {
  readonly encodingLevel = 'structuredClonable'
  #channel: ChildProcess | NodeJS.Process
  #received: unknown[] = []
  #waiting?: { resolve: (message: unknown) => void; reject: (error: Error) => void }
  #isOpen = true

  constructor(channel: ChildProcess | NodeJS.Process) {
    this.#channel = channel
    channel.on('message', (message: Partial<Call> | undefined) => {
      if (message && 'call' in message) this.#receive(message.call)
    })
    channel.once('disconnect', () => {
      this.#isOpen = false
      this.#waiting?.reject(gone())
    })
  }

  send(call: unknown) {
    // A process that has ended can't receive this; callers waiting for an answer learn about it from `receive`.
    if (this.#isOpen) this.#channel.send!({ call } satisfies Call, undefined, undefined, () => {})
  }

  receive(): Promise<unknown> {
    if (this.#received.length) return Promise.resolve(this.#received.shift())
    if (!this.#isOpen) return Promise.reject(gone())
    return new Promise((resolve, reject) => {
      this.#waiting = { resolve, reject }
    })
  }

  #receive(call: unknown) {
    if (!this.#waiting) return void this.#received.push(call)
    this.#waiting.resolve(call)
    this.#waiting = undefined
  }
}

const gone = () => new Error('The process has ended')

/**
 * Starts the built `NAME.js` as a separate process and connects to its service: for work in which a crash must not
 * affect anything else. When the process ends, pending calls fail.
 */
export function startProcess<Service>(
  name: string,
  options: { args?: string[]; env?: Record<string, string>; onExit?: () => void } = {},
) {
  const child = fork(builtEntry(name), options.args ?? [], {
    serialization: 'advanced',
    execArgv: [],
    env: { ...process.env, ...options.env },
  })
  child.once('error', error => log.error(`The process "${name}" failed:`, error))
  if (options.onExit) child.once('exit', options.onExit)
  return {
    service: new RpcSession(new ProcessTransport(child)).getRemoteMain() as unknown as Service,
    child,
    async stop() {
      if (child.exitCode !== null || child.signalCode !== null) return
      const ended = once(child, 'exit')
      child.kill('SIGKILL')
      await ended
    },
  }
}

/**
 * Passes a connection on to another process, together with a message. This process stops reading first: until the other
 * one has confirmed the connection, Node would keep reading here and drop whatever arrives.
 */
export function passSocket(child: ChildProcess, message: object, socket: Socket) {
  // Node has no public method for this: after `pause`, it would still read into its buffer.
  const { _handle: handle } = socket as unknown as { _handle?: { readStop(): void } }
  handle?.readStop()
  child.send(message, socket, error => error && socket.destroy())
}

/** Serves calls in a process that `startProcess` has started. The process ends together with its parent. */
export function serveProcess(service: RpcTarget) {
  // A normal exit may wait for ever for the threads of a media engine, so the process kills itself.
  process.once('disconnect', () => process.kill(process.pid, 'SIGKILL'))
  // Ctrl-C in a terminal reaches every process; ours are shut down in order by their parent.
  process.on('SIGINT', () => {})
  new RpcSession(new ProcessTransport(process), service)
}

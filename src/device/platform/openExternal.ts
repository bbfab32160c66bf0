import { spawn } from 'node:child_process'
import { once } from 'node:events'

/** If the opener is still running after this time, it has found a program for the address. */
const patienceMs = 4000

/**
 * Opens an http, https or mailto address in the user's own browser or mail program. False for any other address, or if
 * no program opened it.
 */
export async function openExternal(address: string): Promise<boolean> {
  if (!URL.canParse(address)) return false
  const { protocol, href } = new URL(address)
  if (!['http:', 'https:', 'mailto:'].includes(protocol)) return false
  const opener = spawn('xdg-open', [href], { stdio: 'ignore', detached: true })
  opener.unref()
  const timer = new AbortController()
  const stillRunning = new Promise<boolean>(resolve => {
    const timeout = setTimeout(resolve, patienceMs, true)
    timer.signal.addEventListener('abort', () => clearTimeout(timeout))
  })
  const ended = once(opener, 'exit').then(
    ([code]) => code === 0,
    () => false,
  )
  return Promise.race([ended, stillRunning]).finally(() => timer.abort())
}

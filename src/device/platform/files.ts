import { statfsSync } from 'node:fs'
import { open, readFile, rename } from 'node:fs/promises'
import { dirname } from 'node:path'
import { log } from '../../core/log'

/**
 * Replaces a file's content so that a kill at any moment leaves either the old or the new content, never a mixture. Two
 * writers of the same file must take turns.
 */
export async function replaceFile(path: string, content: string | Uint8Array, mode = 0o600) {
  const next = `${path}.tmp`
  const file = await open(next, 'w', mode)
  try {
    await file.writeFile(content)
    await file.sync()
  } finally {
    await file.close()
  }
  await rename(next, path)
  await syncFolder(dirname(path))
}

export function readIfThere(path: string): Promise<Buffer | undefined> {
  return readFile(path).catch(error => {
    if (error.code === 'ENOENT') return undefined
    throw error
  })
}

/** Free space in bytes. Infinite if the folder reports no size at all, as some network folders do. */
export function freeBytesIn(folder: string): number {
  const { bavail, blocks, bsize } = statfsSync(folder)
  return blocks > 0 ? bavail * bsize : Number.POSITIVE_INFINITY
}

/** Renames an unreadable file, so that a new one can replace it, but somebody could still rescue its data. */
export async function setAside(path: string) {
  const kept = `${path}.unreadable-${Date.now()}`
  await rename(path, kept)
  log.warn(`${path} could not be read and is kept as ${kept}`)
}

/**
 * Keeps a file in sync with a state that changes often: changes made during one write are saved together by the next.
 */
export class StateFile {
  #path: string
  #content: () => string | Uint8Array
  #running: Promise<void> = Promise.resolve()
  #next?: Promise<void>
  #failed = false

  constructor(path: string, content: () => string | Uint8Array) {
    this.#path = path
    this.#content = content
  }

  /** Resolves when the current state is safely on disk. */
  save(): Promise<void> {
    if (!this.#next) {
      this.#next = this.#running.catch(() => {}).then(() => this.#write())
      // Not every caller handles a failure, and an unhandled one would end the process.
      this.#next.catch(error => log.error(`${this.#path} could not be written:`, error))
    }
    return this.#next
  }

  /** Resolves when nothing is left to write; retries a failed write. */
  flush(): Promise<void> {
    return this.#next ?? (this.#failed ? this.save() : this.#running)
  }

  async #write() {
    this.#running = this.#next!
    this.#next = undefined
    this.#failed = true
    await replaceFile(this.#path, this.#content())
    this.#failed = false
  }
}

async function syncFolder(path: string) {
  const folder = await open(path, 'r')
  try {
    await folder.sync()
  } finally {
    await folder.close()
  }
}

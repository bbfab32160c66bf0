import { rename, writeFile } from 'node:fs/promises'
import { RpcTarget } from 'capnweb'
import { log } from '../../core/log'
import { Turns } from '../../core/turns'
import { HttpError, http } from './http'
import type { HttpErrorKind } from './httpError'
import { scaledPicture } from './scaledPicture'

export interface PictureOrder {
  /** Pass this id to `cancel` to stop making the picture. */
  id: number
  /** The address to request, with any account filled in. */
  address: string
  width: number
  /** The file in which the picture is stored. */
  path: string
}

/**
 * `broken`: no picture at the address. `cut`: its server closed the connection. `unreachable`: its server didn't answer,
 * or the request was cancelled.
 */
export type PictureFailure = 'broken' | 'cut' | 'unreachable'
export type MadePicture = { content: Uint8Array } | { failure: PictureFailure }

export interface PictureSource {
  make(order: PictureOrder): Promise<MadePicture>
  cancel(id: number): Promise<void>
}

const unreachable: readonly HttpErrorKind[] = ['offline', 'host', 'connection', 'timeout']

/** Fetches pictures and scales them down. */
export class PictureMaker extends RpcTarget implements PictureSource {
  #orders = new Map<number, AbortController>()
  #scaling = new Turns(3)

  async make({ id, address, width, path }: PictureOrder): Promise<MadePicture> {
    const order = new AbortController()
    this.#orders.set(id, order)
    try {
      const source = await fetchSource(address, order.signal)
      const content = await this.#scaling.run(() => scaledPicture(source, width))
      await keep(path, content)
      return { content }
    } catch (error) {
      if (!(error instanceof HttpError) || unreachable.includes(error.kind)) return { failure: 'unreachable' }
      return { failure: error.kind === 'cut' ? 'cut' : 'broken' }
    } finally {
      this.#orders.delete(id)
    }
  }

  async cancel(id: number) {
    this.#orders.get(id)?.abort()
  }
}

/** Stores the picture. If that fails, for example because the disk is full, the picture is still shown. */
async function keep(path: string, content: Uint8Array) {
  try {
    await writeFile(`${path}.tmp`, content)
    await rename(`${path}.tmp`, path)
  } catch (error) {
    log.error(`${path} could not be written:`, error)
  }
}

async function fetchSource(url: string, signal: AbortSignal): Promise<Uint8Array> {
  const answer = await http({
    url,
    // Some picture archives only answer clients that identify themselves.
    headers: { 'User-Agent': 'TelvaneQuor/1.0', Accept: 'image/*,*/*;q=0.5' },
    connectTimeoutMs: 6000,
    headersTimeoutMs: 15_000,
    chunkTimeoutMs: 10_000,
    timeoutMs: 40_000,
    maxBytes: 40_000_000,
    signal,
  })
  if (answer.status === 200) return answer.bytes()
  answer.close()
  throw new HttpError('answer', `HTTP ${answer.status}`)
}

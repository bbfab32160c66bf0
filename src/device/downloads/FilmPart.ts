import { mkdir, open, readFile, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'

export const chunkBytes = 1 << 20

export interface ManifestChunk {
  index: number
  file: string
  plainLength: number
}

/** The downloaded part of a film: a folder of files of one mebibyte each; only the last one may be shorter. */
export class FilmPart {
  readonly #folder: string
  readonly #buffer = Buffer.allocUnsafe(chunkBytes)
  #fullChunks = 0
  /** Bytes in the last chunk, which is still in memory. */
  #filled = 0

  static async open(folder: string): Promise<FilmPart> {
    await mkdir(folder, { recursive: true })
    const part = new FilmPart(folder)
    while ((await sizeOf(part.#pathOf(part.#fullChunks))) === chunkBytes) part.#fullChunks++
    const last = await readFile(part.#pathOf(part.#fullChunks)).catch(() => undefined)
    part.#filled = last?.copy(part.#buffer) ?? 0
    return part
  }

  private constructor(folder: string) {
    this.#folder = folder
  }

  get length(): number {
    return this.#fullChunks * chunkBytes + this.#filled
  }

  get chunks(): ManifestChunk[] {
    return Array.from({ length: Math.ceil(this.length / chunkBytes) }, (_, index) => ({
      index,
      file: chunkFile(index),
      plainLength: Math.min(chunkBytes, this.length - index * chunkBytes),
    }))
  }

  async append(piece: Uint8Array) {
    for (let at = 0; at < piece.length; ) {
      const part = piece.subarray(at, at + chunkBytes - this.#filled)
      this.#buffer.set(part, this.#filled)
      this.#filled += part.length
      at += part.length
      if (this.#filled < chunkBytes) continue
      await this.save()
      this.#fullChunks++
      this.#filled = 0
    }
  }

  /** Writes the last chunk, which is still in memory, to disk. */
  async save() {
    if (this.#filled === 0) return
    const file = await open(this.#pathOf(this.#fullChunks), 'w', 0o600)
    try {
      await file.writeFile(this.#buffer.subarray(0, this.#filled))
      await file.datasync()
    } finally {
      await file.close()
    }
  }

  /** The last `count` bytes of the downloaded part, or fewer if it is shorter. */
  async lastBytes(count: number): Promise<Buffer> {
    const last = this.#buffer.subarray(Math.max(0, this.#filled - count), this.#filled)
    if (last.length === count || this.#fullChunks === 0) return Buffer.from(last)
    const before = await readFile(this.#pathOf(this.#fullChunks - 1))
    return Buffer.concat([before.subarray(last.length - count), last])
  }

  async clear() {
    await rm(this.#folder, { recursive: true, force: true })
    await mkdir(this.#folder, { recursive: true })
    this.#fullChunks = 0
    this.#filled = 0
  }

  #pathOf(index: number) {
    return join(this.#folder, chunkFile(index))
  }
}

const chunkFile = (index: number) => `chunk_${String(index).padStart(6, '0')}.bin`

const sizeOf = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    () => 0,
  )

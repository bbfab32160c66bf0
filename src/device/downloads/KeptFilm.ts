import { open } from 'node:fs/promises'
import { join } from 'node:path'
import { isJsonObject } from '../../core/json'
import { readIfThere } from '../platform/files'
import type { ByteRange, ByteSource } from '../streams/ByteSource'
import type { ManifestChunk } from './FilmPart'

export type MissingPart = 'manifest_missing' | 'manifest_chunks_missing' | 'asset_empty'

/** A complete download, read from its chunks. */
export class KeptFilm implements ByteSource {
  readonly size: number
  readonly type: string
  readonly #folder: string
  readonly #chunks: Pick<ManifestChunk, 'file' | 'plainLength'>[]

  /** Opens the film in this folder. If it can't be played, returns what is missing. */
  static async open(folder: string): Promise<KeptFilm | MissingPart> {
    const manifest = await readManifest(folder)
    if (!manifest) return 'manifest_missing'
    const chunks = parseManifestChunks(manifest.chunks)
    if (chunks.length === 0) return 'manifest_chunks_missing'
    const stored = chunks.reduce((sum, { plainLength }) => sum + plainLength, 0)
    const size = Math.trunc(Number(manifest.totalBytesDownloaded ?? stored))
    return size > 0 ? new KeptFilm(folder, chunks, size, mimeTypeOf(manifest)) : 'asset_empty'
  }

  private constructor(
    folder: string,
    chunks: Pick<ManifestChunk, 'file' | 'plainLength'>[],
    size: number,
    type: string,
  ) {
    this.#folder = folder
    this.#chunks = chunks
    this.size = size
    this.type = type
  }

  async *read({ start, end = this.size - 1 }: ByteRange): AsyncIterable<Uint8Array> {
    let offset = 0
    for (const { file, plainLength } of this.#chunks) {
      if (offset > end) return
      const next = offset + plainLength
      if (next > start) {
        const from = Math.max(start - offset, 0)
        yield await readPart(join(this.#folder, file), from, Math.min(end - offset + 1, plainLength) - from)
      }
      offset = next
    }
  }
}

export async function readManifest(folder: string): Promise<Record<string, unknown> | undefined> {
  const content = await readIfThere(join(folder, 'manifest.json'))
  const manifest: unknown = content && JSON.parse(content.toString())
  return isJsonObject(manifest) ? manifest : undefined
}

function parseManifestChunks(chunks: unknown): Pick<ManifestChunk, 'file' | 'plainLength'>[] {
  if (!Array.isArray(chunks)) return []
  return chunks.flatMap(chunk => {
    const { file, plainLength } = isJsonObject(chunk) ? chunk : {}
    // A damaged manifest mustn't lead outside its folder.
    const isUsable = typeof file === 'string' && /^\w[\w.-]*$/.test(file) && Number(plainLength) > 0
    return isUsable ? [{ file, plainLength: Math.trunc(Number(plainLength)) }] : []
  })
}

async function readPart(path: string, start: number, length: number): Promise<Uint8Array> {
  const file = await open(path, 'r')
  try {
    const { buffer, bytesRead } = await file.read({ buffer: Buffer.allocUnsafe(length), position: start })
    if (bytesRead < length) throw new Error(`${path} is too short`)
    return buffer
  } finally {
    await file.close()
  }
}

const types: Record<string, string> = { '.mp4': 'video/mp4', '.ts': 'video/mp2t', '.mkv': 'video/x-matroska' }

/**
 * The MIME type of the downloaded file, from the extension in its original address. Pass the manifest, which keeps that
 * address: the download's record may have a newer one with another extension.
 */
export const mimeTypeOf = ({ sourceUrl }: Record<string, unknown>): string =>
  types[/\.\w+$/.exec(String(sourceUrl).toLowerCase())?.[0] ?? ''] ?? 'application/octet-stream'

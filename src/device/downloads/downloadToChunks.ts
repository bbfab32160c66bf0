import { mkdir, open, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { providersInAddress } from '../../core/addresses/accounts'
import type { DownloadAsset } from '../../core/downloads/downloadAsset'
import { localTime } from '../../core/time/localTime'
import { addressOnTheWire } from '../platform/accounts'
import { replaceFile } from '../platform/files'
import { type HttpResponse, http } from '../platform/http'

export const chunkBytes = 1 << 20

const headers = {
  'User-Agent':
    'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/131.0.0.0 Safari/537.36',
  Accept: '*/*',
}
const connectTimeoutMs = 25_000
/** Some servers fetch a film themselves before they send it. */
const receiveTimeoutMs = 900_000

export interface ManifestChunk {
  index: number
  file: string
  plainLength: number
}

export interface ChunkedDownload {
  totalBytes: number
  chunkCount: number
}

interface Run {
  folder: string
  signal: AbortSignal
  onExpected(bytes: number | null): void
  onReceived(bytes: number): void
}

/**
 * Fetches a film into files of one mebibyte each. The manifest comes last: without it nothing counts as whole. A run
 * begins with an empty folder.
 */
export async function downloadToChunks(asset: DownloadAsset, run: Run): Promise<ChunkedDownload> {
  const { folder, signal } = run
  const url = asset.sourceUrl.trim()
  if (!URL.canParse(url)) throw new Error('No se pudo parsear la URL del stream.')
  if (providersInAddress(await addressOnTheWire(url)).length) {
    throw new Error('La lista de este título ya no está o ha cambiado de servidor.')
  }
  await rm(folder, { recursive: true, force: true })
  await mkdir(folder, { recursive: true })
  const response = await http({
    url,
    headers,
    connectTimeoutMs,
    headersTimeoutMs: receiveTimeoutMs,
    chunkTimeoutMs: receiveTimeoutMs,
    maxRedirects: 10,
    signal,
  })
  const expected = announcedBytes(response)
  const problem = problemOf(response)
  if (problem) {
    response.close()
    throw new Error(problem)
  }
  run.onExpected(expected)

  const chunks: ManifestChunk[] = []
  const buffer = Buffer.allocUnsafe(chunkBytes)
  let [filled, received] = [0, 0]
  const write = async () => {
    const chunk = { index: chunks.length, file: chunkFile(chunks.length), plainLength: filled }
    await writeSafely(join(folder, chunk.file), buffer.subarray(0, filled))
    chunks.push(chunk)
    filled = 0
  }
  for await (const piece of response.body) {
    signal.throwIfAborted()
    for (let at = 0; at < piece.length; ) {
      const part = piece.subarray(at, at + chunkBytes - filled)
      buffer.set(part, filled)
      filled += part.length
      at += part.length
      if (filled === chunkBytes) await write()
    }
    received += piece.length
    run.onReceived(received)
  }
  signal.throwIfAborted()
  if (expected !== null && received < expected) {
    throw new Error('La descarga se ha cortado antes de terminar.')
  }
  if (filled > 0) await write()

  const { assetId, title, streamType, streamId, providerId, sourceUrl } = asset
  const manifest = {
    version: 2,
    assetId,
    title,
    type: streamType,
    streamId,
    providerId,
    sourceUrl,
    createdAt: localTime(Date.now()),
    expectedTotalBytes: expected,
    totalBytesDownloaded: received,
    chunkSizeBytes: chunkBytes,
    chunkCount: chunks.length,
    chunks,
  }
  await replaceFile(join(folder, 'manifest.json'), JSON.stringify(manifest, null, 2))
  return { totalBytes: received, chunkCount: chunks.length }
}

const chunkFile = (index: number) => `chunk_${String(index).padStart(6, '0')}.bin`

/** The length of a packed answer says nothing of the film's. */
function announcedBytes({ headers }: HttpResponse): number | null {
  const length = headers['content-encoding'] ? undefined : headers['content-length']
  return length && /^\d+$/.test(length) ? Number(length) : null
}

/** Why this answer is no film. */
function problemOf({ status, headers }: HttpResponse): string | undefined {
  // Most accounts allow one connection, and servers have many ways to say so.
  if ([401, 403, 429, 456, 458, 503, 509].includes(status)) {
    return `El proveedor no permite la descarga ahora (HTTP ${status}). Reintenta cuando nada más se reproduzca ni se descargue.`
  }
  if (status < 200 || status >= 400) return `El servidor responde HTTP ${status}.`
  if (/^text\/html|^application\/json/i.test(headers['content-type'] ?? '')) {
    return 'El proveedor ha enviado una página en lugar del vídeo.'
  }
  return undefined
}

async function writeSafely(path: string, bytes: Uint8Array) {
  const file = await open(path, 'w', 0o600)
  try {
    await file.writeFile(bytes)
    await file.datasync()
  } finally {
    await file.close()
  }
}

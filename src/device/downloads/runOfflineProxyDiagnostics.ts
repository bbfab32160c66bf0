import { get } from 'node:http'
import type { ProxyDiagnosticsResult } from './api'
import type { OfflineServer } from './OfflineServer'

const sessionMs = 180_000

/** Checks that the local server answers as players need it to. */
export async function runOfflineProxyDiagnostics(
  server: OfflineServer,
  assetId: string,
): Promise<ProxyDiagnosticsResult> {
  const { playUrl, token } = await server.openOfflineSession(assetId, sessionMs)
  try {
    const meta = await probeOfflineUrl(playUrl.replace(/\/stream\?.*$/, '/meta'))
    const full = await probeOfflineUrl(playUrl)
    const first = await probeOfflineUrl(playUrl, 'bytes=0-65535')
    const middle = await probeOfflineUrl(playUrl, 'bytes=1024-4095')
    const last = await probeOfflineUrl(playUrl, 'bytes=-2048')
    const ranges = [first, middle, last]
    const ok =
      [meta, full].every(({ status }) => status === 200) &&
      ranges.every(({ status, length }) => status === 206 && length > 0)
    return {
      ok,
      message: ok
        ? 'Proxy OK: meta y rangos responden correctamente'
        : `Fallo proxy: meta=${meta.status}, full=${full.status}, r0=${first.status}, rm=${middle.status}, rs=${last.status}`,
    }
  } finally {
    server.endSession(token)
  }
}

/** Reads a response to its end without keeping it. */
function probeOfflineUrl(url: string, range?: string): Promise<{ status: number; length: number }> {
  return new Promise((resolve, reject) => {
    get(url, { agent: false, headers: range ? { range } : {} }, answer => {
      let length = 0
      answer.on('data', (piece: Buffer) => (length += piece.length))
      answer.once('end', () => resolve({ status: answer.statusCode!, length }))
      answer.once('error', reject)
    }).once('error', reject)
  })
}

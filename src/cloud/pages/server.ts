import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { log } from '../../core/log'
import { clientAddress } from '../clientAddress'

export interface PageRequest {
  /** From the URL's query string, or from the submitted form. */
  fields: URLSearchParams
  isForm: boolean
  language: Language
  /** The address by which attempts to guess codes are counted. */
  clientAddress: string
}

export type Language = 'es' | 'en'

export interface Page {
  status?: number
  html: string
  /** An address to open instead, so that reloading the page doesn't send its form again. */
  redirect?: string
}

/** Pages by path, such as "/password". */
export type Pages = Record<string, (request: PageRequest) => Promise<Page>>

/** Where "/" redirects to, for people who type only the host name. */
const startPath = '/vincular'
const maxFormBytes = 16 * 1024

export async function servePages(
  pages: Pages,
  { host, port, proxy }: { host: string; port: number; proxy?: string },
): Promise<Server> {
  const server = createServer((request, response) =>
    answerPage(pages, request, response, clientAddress(request, proxy)),
  )
  server.listen(port, host)
  await once(server, 'listening')
  return server
}

/** The server's port, chosen by the system if none was requested. */
export const portOf = (server: Server) => (server.address() as AddressInfo).port

/** `rawBody` is set if the server has already read the form, as Firebase does. */
type ReadRequest = IncomingMessage & { rawBody?: Buffer }

/** Answers one request. Exported for servers that determine the client's address in their own way. */
export async function answerPage(
  pages: Pages,
  request: ReadRequest,
  response: ServerResponse,
  address = clientAddress(request),
) {
  try {
    await answer(pages, request, response, address)
  } catch (error) {
    log.error('[Cloud] A page failed:', error)
    if (!response.headersSent) response.writeHead(500)
    response.end()
  }
}

async function answer(pages: Pages, request: ReadRequest, response: ServerResponse, clientAddress: string) {
  // Split by hand, because clients can send any string here, and parsing an invalid URL would fail.
  const [path, query] = (request.url ?? '/').split(/\?(.*)/s) as [string, string?]
  if (path === '/') return void response.writeHead(302, { location: startPath }).end()
  const page = Object.hasOwn(pages, path) ? pages[path] : undefined
  const isForm = request.method === 'POST'
  if (!page || !(isForm || request.method === 'GET')) return void response.writeHead(404).end()
  const fields = isForm ? await readForm(request) : new URLSearchParams(query)
  if (!fields) return void response.writeHead(413, { connection: 'close' }).end()
  const language = /^en\b/i.test(request.headers['accept-language'] ?? '') ? 'en' : 'es'
  const { status = 200, html, redirect } = await page({ fields, isForm, language, clientAddress })
  if (redirect) return void response.writeHead(303, { location: redirect }).end()
  response.writeHead(status, {
    'content-type': 'text/html; charset=utf-8',
    'content-security-policy':
      "default-src 'none'; style-src 'unsafe-inline'; frame-src 'self'; frame-ancestors 'self'",
    // A page's URL may contain a secret, such as the token for a new password.
    'referrer-policy': 'no-referrer',
    'cache-control': 'no-store',
    'x-content-type-options': 'nosniff',
  })
  response.end(html)
}

async function readForm(request: ReadRequest): Promise<URLSearchParams | undefined> {
  const { rawBody } = request
  if (rawBody) return rawBody.length > maxFormBytes ? undefined : new URLSearchParams(String(rawBody))
  let text = ''
  for await (const piece of request.setEncoding('utf8')) {
    text += piece
    if (text.length > maxFormBytes) return undefined
  }
  return new URLSearchParams(text)
}

/**
 * Why a request failed:
 * - offline: this device has no network
 * - host: there is no server with this name
 * - connection: the server accepts no connections
 * - cut: the connection was closed too early
 * - timeout: one of the request's limits was reached
 * - security: no trustworthy encrypted connection
 * - answer: the answer is invalid, or not of the requested kind
 * - size: the answer is larger than allowed
 * - request: the request itself can't be sent
 */
export type HttpErrorKind =
  'offline' | 'host' | 'connection' | 'cut' | 'timeout' | 'security' | 'answer' | 'size' | 'request'

/**
 * A request without a usable answer. Its kind determines the message for the user; its own message never contains an
 * address.
 */
export class HttpError extends Error {
  override name = 'HttpError'
  readonly kind: HttpErrorKind

  constructor(kind: HttpErrorKind, message: string, options?: ErrorOptions) {
    super(message, options)
    this.kind = kind
  }
}

export const timedOut = (cause?: unknown) => new HttpError('timeout', 'Connection timed out', { cause })

const failures: Record<string, [HttpErrorKind, string]> = {
  ECONNREFUSED: ['connection', 'Connection refused'],
  ECONNRESET: ['cut', 'Connection reset by peer'],
  ECONNABORTED: ['cut', 'Software caused connection abort'],
  EPIPE: ['cut', 'Broken pipe'],
  ETIMEDOUT: ['timeout', 'Connection timed out'],
  UND_ERR_CONNECT_TIMEOUT: ['timeout', 'Connection timed out'],
  ENETUNREACH: ['offline', 'Network is unreachable'],
  ENETDOWN: ['offline', 'Network is unreachable'],
  EHOSTUNREACH: ['offline', 'No route to host'],
  EHOSTDOWN: ['offline', 'No route to host'],
  ENOTFOUND: ['host', 'Failed host lookup'],
  // The name servers themselves can't be reached, so the machine is offline.
  EAI_AGAIN: ['offline', 'Failed host lookup (No address associated with hostname)'],
  UND_ERR_SOCKET: ['cut', 'Connection closed before the answer was complete'],
  EPROTO: ['security', 'Handshake error in client'],
  UND_ERR_HEADERS_OVERFLOW: ['answer', 'The headers of the answer are too large'],
  UND_ERR_INVALID_ARG: ['request', 'Invalid request'],
  ERR_INVALID_URL: ['request', 'Invalid address'],
}

/** Translates errors from the transport, the name lookup and the decoder. */
export function httpErrorFrom(error: unknown): HttpError {
  if (error instanceof HttpError) return error
  const code = codeOf(error)
  const [kind, message] = failures[code] ?? guess(code)
  return new HttpError(kind, message, { cause: error })
}

function guess(code: string): [HttpErrorKind, string] {
  if (/^(CERT|ERR_TLS|ERR_SSL|DEPTH_ZERO|SELF_SIGNED|UNABLE_TO|HOSTNAME_MISMATCH|INVALID_CA)/.test(code)) {
    return ['security', 'Handshake error in client (certificate not accepted)']
  }
  if (/^(HPE_|HTTPParserError|Z_)/.test(code)) return ['answer', 'Invalid response']
  return ['connection', 'Connection failed']
}

function codeOf(error: unknown): string {
  const { code, errors, cause, name = '' } = (error ?? {}) as NodeJS.ErrnoException & { errors?: unknown[] }
  // A host with several addresses reports one failure for each.
  if (errors?.length) return codeOf(errors[0])
  return code ?? (cause ? codeOf(cause) : name)
}

const otherNetwork = 'Prueba desde otra red (datos móviles o WiFi diferente).'
const limitedAccess = `Tu proveedor de internet podría estar limitando el acceso a esta dirección. ${otherNetwork}`

const messages: [pattern: RegExp, message: string][] = [
  [
    /no address associated|network is unreachable|no route to host/,
    'Sin conexión a internet. Comprueba tu red.',
  ],
  [
    /timeout|timed out/,
    'El servidor tardó demasiado en responder. Puede estar saturado o temporalmente fuera de servicio. Si el problema persiste, prueba desde otra red (datos móviles o WiFi diferente).',
  ],
  [
    /connection refused|connection reset|broken pipe|software caused connection abort/,
    `No se pudo establecer conexión con el servidor. ${limitedAccess}`,
  ],
  [
    /handshake|certificate|ssl|tls/,
    'Error de seguridad en la conexión. El servidor puede tener un certificado inválido. Comprueba la URL del servidor.',
  ],
  [
    /failed host lookup|getaddrinfo|nodename nor servname/,
    `No se encontró el servidor. Comprueba que la URL es correcta. ${limitedAccess}`,
  ],
]

/** What a user is told when a server can't be reached. */
export function describeNetworkError(error: unknown): string {
  const text = String(error instanceof Error ? `${error.name}: ${error.message}` : error).toLowerCase()
  return (
    messages.find(([pattern]) => pattern.test(text))?.[1] ??
    'Error de conexión. Comprueba tu red e inténtalo de nuevo.'
  )
}

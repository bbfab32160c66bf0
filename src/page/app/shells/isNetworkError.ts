const signs = [
  'timeout',
  'connection',
  'socket',
  'host',
  'network',
  'conexión',
  'conexion',
  'bad state',
  'handshake',
  'unreachable',
]

/** Whether an import's error text speaks of the way to the server rather than of its answer. */
export function isNetworkError(error: string): boolean {
  const text = error.toLowerCase()
  return signs.some(sign => text.includes(sign))
}

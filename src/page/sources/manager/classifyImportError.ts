const reasons: [RegExp, string][] = [
  [
    /timeout|connection|socket|host|network|conexi|bad state|handshake|unreachable/,
    'Se ha detectado una restricción en la conexión con tu servidor. Comprueba tu red o considera usar una solución de Privacidad Digital (VPN).',
  ],
  [/credencial|401|403/, 'Credenciales incorrectas. Verifica usuario y contraseña.'],
  [
    /0 canales|no se han encontrado/,
    'La lista se descargó pero no contiene canales. Revisa la URL o las credenciales.',
  ],
]

/** What the list form says about an import that failed. The first reason that fits counts. */
export function classifyImportError(error = ''): string {
  const text = error.toLowerCase()
  const reason = reasons.find(([words]) => words.test(text))
  return reason?.[1] ?? 'No se pudo importar la lista. Verifica los datos e inténtalo de nuevo.'
}

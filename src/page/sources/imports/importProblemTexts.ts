import {
  accountProblemTexts,
  type ImportProblem,
  importProblemOf,
  untrustedServerText,
} from '../../../core/sources/importProblems'

/** What happened, and what can be done about it. */
const texts: Record<ImportProblem, string> = {
  noAddress: 'URL M3U vacía.',
  noAccount: 'Credenciales incompletas.',
  badAddress: 'La dirección no es válida. Revísala e inténtalo de nuevo.',
  ...accountProblemTexts,
  offline: 'Sin conexión a internet. Comprueba tu red.',
  unknownServer:
    'No se encontró el servidor. Comprueba que la URL es correcta. Tu proveedor de internet podría estar limitando el acceso a esta dirección. Prueba desde otra red (datos móviles o WiFi diferente).',
  unreachable:
    'No se puede conectar al servidor de la lista. Puede estar caído o bloqueado por tu operador de Internet.',
  interrupted:
    'Se ha detectado una restricción en la conexión con tu servidor. Comprueba tu red o considera usar una solución de Privacidad Digital (VPN).',
  blocked:
    'El servidor está bloqueado por tu operador de Internet (bloqueo antipiratería). El problema no es de la app — contacta con tu proveedor de lista.',
  timeout:
    'El servidor tardó demasiado en responder. Puede estar saturado o temporalmente fuera de servicio. Si el problema persiste, prueba desde otra red (datos móviles o WiFi diferente).',
  untrusted: untrustedServerText,
  loginRefused: 'Error HTTP <status> al autenticar. Comprueba la URL del servidor.',
  listRefused: 'El servidor respondió con un error (HTTP <status>). Inténtalo de nuevo más tarde.',
  noList: 'En esta dirección no hay ninguna lista. Comprueba la URL.',
  oddAnswer: 'Respuesta inesperada del servidor. Comprueba la URL.',
  cutOff: 'La lista se cortó antes de llegar entera. Inténtalo de nuevo.',
  tooLarge: 'La lista es demasiado grande para este dispositivo. Pide a tu proveedor una más pequeña.',
  emptyPlaylist: 'La lista M3U no contiene canales válidos.',
  emptyAccount: 'La lista se descargó pero no contiene canales. Revisa la URL o las credenciales.',
  diskFull:
    'El disco está lleno y la lista nueva no cabe: se conserva la anterior. Libera espacio y vuelve a cargarla.',
  storeFull:
    'No hay sitio para tantas listas: se conserva lo que había. Elimina una que no uses y vuelve a intentarlo.',
  unsaved: 'No se pudo guardar la lista. Reinicia la app y vuelve a intentarlo.',
  unexpected: 'No se pudo importar la lista. Verifica los datos e inténtalo de nuevo.',
}

/** The message for any error that ended an import. */
export function importProblemText(error: unknown): string {
  const { status } = (error ?? {}) as { status?: unknown }
  return texts[importProblemOf(error)].replace('<status>', String(status))
}

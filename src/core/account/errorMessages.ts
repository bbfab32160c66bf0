import { isAuthError } from './cloudError'

const texts: Record<string, string> = {
  'invalid-email': 'El email no es válido.',
  'user-disabled': 'Esta cuenta ha sido deshabilitada.',
  'user-not-found': 'No existe una cuenta con este email.',
  'wrong-password': 'Contraseña incorrecta.',
  'email-already-in-use': 'Este email ya está registrado.',
  'account-exists-with-different-credential': 'Ya existe una cuenta con este email. Entra con tu contraseña.',
  'weak-password': 'La contraseña debe tener al menos 6 caracteres.',
  'operation-not-allowed': 'Método de inicio de sesión no habilitado.',
  'network-request-failed': 'Error de red. Comprueba tu conexión.',
  'storage-failed':
    'Este dispositivo no puede leer ni guardar sus cuentas. Comprueba que queda espacio en el disco.',
  'too-many-requests': 'Demasiados intentos. Inténtalo más tarde.',
  'invalid-credential': 'Credenciales inválidas. Verifica email y contraseña.',
}

/** The message for the user when the account service refuses something, such as a sign-in or a password reset. */
export function authErrorMessage({ code, message }: { code: string; message?: string }): string {
  const known = Object.hasOwn(texts, code) ? texts[code] : undefined
  return known ?? (message || 'Error desconocido. Inténtalo de nuevo.')
}

const googleTexts: [signs: string[], text: string][] = [
  [['sign_in_canceled', 'cancelled'], 'Acceso con Google cancelado.'],
  [
    ['apiexception: 10', 'developer_error'],
    'Google Sign-In no está configurado correctamente (SHA-1/OAuth).',
  ],
  [['12500', 'sign_in_failed'], 'Fallo al iniciar con Google. Revisa la configuración OAuth de la app.'],
  [['network'], 'Error de red al conectar con Google.'],
]

export function googleSignInErrorMessage(error: unknown): string {
  if (isAuthError(error)) return authErrorMessage(error)
  const told = String(error).toLowerCase()
  const known = googleTexts.find(([signs]) => signs.some(sign => told.includes(sign)))
  return known?.[1] ?? 'No pudimos conectar con Google. Inténtalo de nuevo.'
}

import { expect, test } from 'vitest'
import { CloudError } from './cloudError'
import { authErrorMessage, googleSignInErrorMessage } from './errorMessages'

test.each([
  [{ code: 'invalid-credential', message: 'no' }, 'Credenciales inválidas. Verifica email y contraseña.'],
  [{ code: 'quota', message: 'Vuelve mañana.' }, 'Vuelve mañana.'],
  [{ code: 'quota', message: '' }, 'Error desconocido. Inténtalo de nuevo.'],
  [{ code: 'constructor' }, 'Error desconocido. Inténtalo de nuevo.'],
])('%o is reported as "%s"', (error, text) => expect(authErrorMessage(error)).toBe(text))

test.each([
  [new Error('Sign-in CANCELLED by the user'), 'Acceso con Google cancelado.'],
  [
    new Error('DEVELOPER_ERROR: no client'),
    'Google Sign-In no está configurado correctamente (SHA-1/OAuth).',
  ],
  [
    new Error('network, then ApiException: 12500'),
    'Fallo al iniciar con Google. Revisa la configuración OAuth de la app.',
  ],
  [new Error('Network is unreachable'), 'Error de red al conectar con Google.'],
  [new Error('?'), 'No pudimos conectar con Google. Inténtalo de nuevo.'],
  [new CloudError('auth', 'user-disabled', 'network'), 'Esta cuenta ha sido deshabilitada.'],
])('explains why the account picker failed: %s', (error, text) =>
  expect(googleSignInErrorMessage(error)).toBe(text),
)

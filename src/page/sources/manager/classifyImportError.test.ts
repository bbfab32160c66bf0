import { expect, test } from 'vitest'
import { classifyImportError } from './classifyImportError'

test.each([
  ['Error inesperado: Bad state: Credenciales incorrectas.', 'restricción en la conexión'],
  ['Credenciales: TIMEOUT', 'restricción en la conexión'],
  ['Credenciales incompletas.', 'Credenciales incorrectas'],
  ['HTTP 401', 'Credenciales incorrectas'],
  ['0 canales', 'no contiene canales'],
  ['HTTP 404', 'No se pudo importar'],
  [undefined, 'No se pudo importar'],
])('%s', (error, message) => {
  expect(classifyImportError(error)).toContain(message)
})

/*
 * Drives `TvLinking` with a stub in place of the device's `confirmTv`, which gives one chosen
 * answer or throws one chosen error. Since `scanned` and `submit` don't return the promise of the
 * confirmation, the tests poll `state` until it settles.
 */
import { expect, test, vi } from 'vitest'
import type { ClaimAnswer } from '../../../device/api'
import { TvLinking } from './TvLinking'

function startLinking(answer: ClaimAnswer | Error = 'done') {
  const confirmTv = vi.fn(async (_: string) => {
    if (answer instanceof Error) throw answer
    return answer
  })
  return { linking: new TvLinking({ confirmTv }), confirmTv }
}

test('keeps scanning until it reads a pairing code, and submits it once', async () => {
  const { linking, confirmTv } = startLinking()
  // Dropped, because `scanned` acts only in the state 'scanning' and `scan` hasn't been called
  // yet.
  linking.scanned('ABC234')
  linking.scan()
  linking.scanned('https://shop.example/?code=5')
  expect(linking.state).toBe('scanning')
  linking.scanned('https://tv.example/tv?code=abc234')
  // `confirmLinkCode` sets 'linking' before it first awaits, so a second code is already refused
  // here, though the first has no answer yet.
  linking.scanned('XYZ234')
  expect(linking.state).toBe('linking')
  await vi.waitFor(() => expect(linking.state).toBe('success'))
  expect(confirmTv.mock.calls).toEqual([['ABC234']])
})

test.each<[ClaimAnswer | Error, string]>([
  ['unknown', 'Código no encontrado.'],
  ['used', 'Este código ya fue usado o ha expirado.'],
  ['expired', 'El código ha expirado.'],
  [new Error('el servicio no responde.'), 'Error de conexión: el servicio no responde.'],
])('a typed code can be replaced after the answer "%s"', async (answer, text) => {
  const { linking, confirmTv } = startLinking(answer)
  linking.type('ABC23')
  linking.submit()
  // Five characters are one too few, so `submit` returns without asking the device.
  expect([linking.canSubmit, confirmTv.mock.calls.length]).toEqual([false, 0])
  linking.type('ABC234')
  linking.submit()
  await vi.waitFor(() => expect(linking.state).toBe('error'))
  expect(linking.error).toContain(text)
  linking.retry()
  expect(linking).toMatchObject({ state: 'input', code: '', error: '' })
})

import { expect, test } from 'vitest'
import { CloudError } from './cloudError'
import { createWithNewCode, extractPairingCode, generateTransferCode } from './transferCodes'

test('codes are six characters that nobody confuses', () => {
  const codes = Array.from({ length: 500 }, generateTransferCode)
  for (const code of codes) expect(code).toMatch(/^[A-HJ-NP-Z2-9]{6}$/)
  expect(new Set(codes.join(''))).toHaveProperty('size', 32)
  expect(new Set(codes).size).toBeGreaterThan(495)
})

test('a code that is in use is drawn again, any other failure is told', async () => {
  const tried: string[] = []
  const code = await createWithNewCode(async code => {
    if (tried.push(code) < 3) throw new CloudError('documents', 'already-exists')
  })
  expect(tried).toEqual([expect.any(String), expect.any(String), code])
  const offline = new CloudError('documents', 'unavailable')
  await expect(createWithNewCode(() => Promise.reject(offline))).rejects.toBe(offline)
})

test.each([
  ['https://tv.example/tv?code=abc234', 'ABC234'],
  ['https://tv.example/tv?code=ABC23', undefined],
  ['https://tv.example/tv', undefined],
  [' abc234 ', 'ABC234'],
  ['ABC-34', undefined],
  ['ABC2345', undefined],
  ['', undefined],
])('"%s" carries the code %s', (text, code) => expect(extractPairingCode(text)).toBe(code))

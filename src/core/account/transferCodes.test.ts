import { expect, test } from 'vitest'
import { CloudError } from './cloudError'
import { createWithNewCode, extractPairingCode, generateTransferCode } from './transferCodes'

test('codes are six characters that are hard to confuse', () => {
  const codes = Array.from({ length: 500 }, generateTransferCode)
  for (const code of codes) expect(code).toMatch(/^[A-HJ-NP-Z2-9]{6}$/)
  expect(new Set(codes.join(''))).toHaveProperty('size', 32)
  expect(new Set(codes).size).toBeGreaterThan(495)
})

test('generates another code if one is in use, and reports any other failure', async () => {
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
])('"%s" contains the code %s', (text, code) => expect(extractPairingCode(text)).toBe(code))

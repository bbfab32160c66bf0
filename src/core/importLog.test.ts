import { expect, test } from 'vitest'
import { errorText } from './importLog'

test('error messages mask the accounts in addresses', () => {
  const error = new Error('Invalid URL: http://eva:faro@tv.example/get.php?username=eva&password=faro2024')
  expect(errorText(error)).toBe('Invalid URL: http://***@tv.example/get.php?username=***&password=***')
  expect(errorText('plain')).toBe('plain')
})

import { expect, test, vi } from 'vitest'
import { log } from './log'

test('the log masks accounts and keys, however deeply they are nested', () => {
  const write = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const cause = new Error('GET http://tv.example/live/vera/s3cret/12.ts failed')
  log.warn('asking http://api.example/?api_key=s3cret', new Error('no answer', { cause }), {
    url: 'http://vera:s3cret@tv.example/',
    list: ['http://tv.example/get.php?username=vera&password=s3cret'],
  })
  const written = write.mock.calls[0]!.join(' ')
  expect(written).toContain('no answer')
  expect(written).toContain('12.ts failed')
  expect(written).not.toMatch(/s3cret|vera/)

  const endless: Record<string, unknown> = {}
  endless.self = endless
  expect(() => log.warn('odd', endless, undefined)).not.toThrow()
})

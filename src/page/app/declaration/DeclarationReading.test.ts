import { expect, test, vi } from 'vitest'
import { DeclarationReading } from './DeclarationReading'
import { resolveResponsibleUseLayoutKind } from './layoutKind'

test('requires reading to the end to tick the box, and the ticked box to accept, once', async () => {
  const store = vi.fn(async () => {})
  const reading = new DeclarationReading('es', store)
  reading.updateReadProgress({ top: 100, end: 1000 })
  reading.toggleChecked()
  expect(reading).toMatchObject({ readProgress: 0.1, hasReadToEnd: false, isChecked: false })

  reading.updateReadProgress({ top: 960, end: 1000 })
  reading.updateReadProgress({ top: 0, end: 1000 })
  expect(reading).toMatchObject({ readProgress: 0, hasReadToEnd: true, canAccept: false })
  expect(await reading.accept()).toBe(false)
  reading.toggleChecked()
  expect(await Promise.all([reading.accept(), reading.accept()])).toEqual([true, false])
  expect(store).toHaveBeenCalledTimes(1)
})

test('counts a text that fits as read, and can be accepted again if storing failed', async () => {
  const reading = new DeclarationReading('en', () => Promise.reject(new Error('disk full')))
  reading.updateReadProgress({ top: 0, end: 0 })
  reading.toggleChecked()
  await expect(reading.accept()).rejects.toThrow('disk full')
  expect(reading).toMatchObject({ readProgress: 1, canAccept: true })
})

test.each([
  [393, 852, false, 'mobile'],
  [852, 393, false, 'mobile'],
  [700, 480, false, 'tv'],
  [768, 1024, false, 'tabletPortrait'],
  [0, 0, false, 'tv'],
  [400, 800, true, 'tv'],
] as const)('%i × %i, TV layout %s: %s', (width, height, tvLayout, kind) =>
  expect(resolveResponsibleUseLayoutKind({ tvLayout }, width, height)).toBe(kind),
)

import { autorun } from 'mobx'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ImportStatus } from './ImportStatus'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('shows throttled updates once they pause, or with the next unthrottled one', () => {
  const status = new ImportStatus()
  const shown: string[] = []
  autorun(() => void shown.push(`${status.message} ${status.progress}`))
  for (let i = 1; i <= 5; i++) {
    status.setImportProgress('Descargando', i / 10, { throttled: true })
    vi.advanceTimersByTime(50)
  }
  expect(shown).toEqual([' 0'])
  vi.advanceTimersByTime(100)
  expect(shown).toEqual([' 0', 'Descargando 0.5'])

  status.setImportProgress('Descargando', 0.6, { throttled: true })
  status.update({ totalCount: 7 })
  expect(shown.at(-1)).toBe('Descargando 0.6')
})

test('resetting an import leaves a quick refresh running', () => {
  const status = new ImportStatus()
  status.update({ isSilentRefreshing: true, error: 'No', progress: 0.4 })
  status.resetImportState()
  expect(status).toMatchObject({ isSilentRefreshing: true, error: undefined, progress: 0 })
})

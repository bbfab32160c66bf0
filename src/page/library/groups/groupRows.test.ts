/*
 * Checks the filter summaries, the scroll goal of a row and the delayed selection of groups. The
 * first two are plain functions tested by tables, the last one runs on fake timers.
 */
import { expect, test, vi } from 'vitest'
import {
  groupFiltersSummary,
  phoneGroupFiltersSummary,
  settingsGroupFiltersSummary,
} from './groupFiltersSummary'
import { groupRowScrollGoal } from './groupRows'
import { PendingGroupSelection } from './PendingGroupSelection'

// In the first case, three labels fit the TV's limit of 3 but not the phone's 2, which leaves
// "+1". The long prefixes have 21 and 27 characters, 48 in all and above 44, so the settings show
// numbers.
test.each([
  [['ES', 'MX'], ['XXX'], 'ES · MX · ¬XXX', '✓ES · ✓MX +1', '2 incluir · 1 excluir'],
  [['ES', 'MX'], ['A', 'B', 'C'], 'ES · MX +3', '✓ES · ✓MX +3', '2 incluir · 3 excluir'],
  [[], ['A', 'B', 'C', 'D'], '¬A · ¬B +2', '¬A · ¬B +2', '4 excluir'],
  [['ES'], ['XXX'], 'ES · ¬XXX', '✓ES · ¬XXX', 'Incluir: ES · Excluir: XXX'],
  [['ES', 'UK'], [], 'ES · UK', '✓ES · ✓UK', 'Incluir: ES, UK'],
  [['A prefix that is long'], ['and another even longer one'], undefined, undefined, '1 incluir · 1 excluir'],
  [[], [], '', '', 'Sin filtros'],
])('summarises a filter that includes %j and excludes %j', (include, exclude, onTv, onPhone, inSettings) => {
  const patterns = { include, exclude }
  // Undefined skips a check, while '' is a real expectation.
  if (onTv !== undefined) expect(groupFiltersSummary(patterns)).toBe(onTv)
  if (onPhone !== undefined) expect(phoneGroupFiltersSummary(patterns)).toBe(onPhone)
  expect(settingsGroupFiltersSummary(patterns)).toBe(inSettings)
})

// Row 10 starts at 380 and ends at 418, beyond 380 - 38 = 342, so the goal is 380 + 76 - 380 = 76.
test.each([
  ['the first row scrolls to the start', 0, 500, 380, 0],
  ['a row at the lower edge shows the next one too', 10, 0, 380, 76],
  ['a fully visible row stays', 5, 0, 380, undefined],
])('%s', (_, row, offset, view, goal) => expect(groupRowScrollGoal(row, offset, view)).toBe(goal))

test('selects a group only when the focus stays on it, or when the viewer moves on to the grid', () => {
  vi.useFakeTimers()
  const chosen: string[] = []
  const selection = new PendingGroupSelection(name => chosen.push(name))
  selection.schedule('Noticias', 0)
  // One millisecond short of the delay, so Noticias is replaced before it is selected.
  vi.advanceTimersByTime(119)
  selection.schedule('Cine', 1)
  vi.advanceTimersByTime(120)
  expect(chosen).toEqual(['Cine'])

  // Must be set before `schedule`, which picks the delay of 200 instead of 120.
  selection.fast = true
  selection.schedule('Deportes', 11)
  vi.advanceTimersByTime(199)
  expect(chosen).toEqual(['Cine'])
  selection.commit()
  // `commit` has also cleared the timer, so Deportes isn't selected twice.
  vi.advanceTimersByTime(500)
  expect(chosen).toEqual(['Cine', 'Deportes'])

  selection.schedule('Música', 12)
  selection.cancel()
  vi.advanceTimersByTime(500)
  expect(chosen).toEqual(['Cine', 'Deportes'])
  vi.useRealTimers()
})

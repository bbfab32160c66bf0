/*
 * Translates the remote's keys into calls on the search state, with one table of moves for each
 * zone. A table captures values such as the tab, row and index at the moment it is built, so it
 * must be built anew after the state changes. Keys missing from a table have no move here. Moves
 * that run off the edge of a zone hand the focus to the neighbouring one.
 */
import type { RemoteKey } from '../../ui/focus'
import type { ResultColumns } from './ResultColumns'
import type { TvSearchState } from './TvSearchState'

type Moves = Partial<Record<RemoteKey, () => unknown>>

/** What each key does in the zones where the screen draws its own cursor. The header handles its own keys. */
export function movesOfZone(search: TvSearchState): Moves {
  switch (search.zone) {
    case 'header':
      return {}
    case 'keyboard':
      // Compared with undefined because tab 0 is a valid focus and would count as false.
      return search.layoutTab === undefined
        ? movesOnKeys(search)
        : movesOnLayoutTabs(search, search.layoutTab)
    case 'results':
      return search.results ? movesInResults(search, search.results) : {}
    case 'suggestions':
      return movesInSuggestions(search)
  }
}

const movesOnLayoutTabs = (search: TvSearchState, tab: number): Moves => ({
  left: () => search.focusLayoutTab(tab - 1),
  right: () => search.focusLayoutTab(tab + 1),
  up: () => search.focusHeader('keyboardTab'),
  down: () => search.enterKeyboard(),
  ok: () => search.selectLayout(tab),
})

function movesOnKeys(search: TvSearchState): Moves {
  const { keyboard } = search
  const leave = () => search.focusHeader('keyboardTab')
  return {
    // Each step runs only if the one before gave a falsy result: a successful move ends the chain,
    // and on the action keys the focus stays put instead of leaving for the header.
    left: () => keyboard.move('left') || keyboard.isOnActions || leave(),
    right: () => keyboard.move('right'),
    // Above the top row lies the tab of the page in use; the numbers follow the order of
    // layoutPages.
    up: () => keyboard.move('up') || search.focusLayoutTab(keyboard.page === 'abc' ? 0 : 1),
    down: () => keyboard.move('down') || search.enterContent(),
    ok: () => search.pressKeyboardKey(keyboard.key),
    back: leave,
  }
}

function movesInResults(search: TvSearchState, results: ResultColumns): Moves {
  const { column } = results
  const leaveUpwards = () =>
    search.inputMode === 'voice' ? search.focusHeader('mic') : search.openKeyboard()
  return {
    left: () => results.moveAcross(-1),
    right: () => results.moveAcross(1),
    down: () => column.focusRow(column.focusedRow + 1),
    up: () => (column.focusedRow > 0 ? column.focusRow(column.focusedRow - 1) : leaveUpwards()),
    ok: () => search.activateResultRow(),
    back: () => search.focusHeader('query'),
  }
}

function movesInSuggestions(search: TvSearchState): Moves {
  const { suggestionRow: row, suggestionIndex: index, inputMode } = search
  const { rows } = search.suggestions
  // Index of the last card, so that right stops there: 5 items give 4.
  const last = (rows[row]?.items.length ?? 0) - 1
  const leaveUpwards = () => search.focusHeader(inputMode === 'keyboard' ? 'keyboardTab' : 'mic')
  return {
    left: () => search.placeOnSuggestion(row, Math.max(0, index - 1)),
    right: () => search.placeOnSuggestion(row, Math.min(last, index + 1)),
    // Changing rows starts at the first card again. Below the last row there is no entry, and the
    // key does nothing.
    down: () => rows[row + 1] && search.placeOnSuggestion(row + 1, 0),
    up: () => (row > 0 ? search.placeOnSuggestion(row - 1, 0) : leaveUpwards()),
    ok: () => search.openSuggestion(),
    back: () => search.focusHeader('query'),
  }
}

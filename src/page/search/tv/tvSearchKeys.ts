import {
  backspaceKey,
  clearKey,
  type KeyboardKeys,
  letterRows,
  spaceKey,
} from '../../ui/keyboard/KeyboardCursor'

export const searchKey = 'BUSCAR'
export const closeKey = '✕'

/** The keyboard of the TV's search. */
export const tvSearchKeys: KeyboardKeys = {
  pages: {
    abc: letterRows,
    num: [[...'1234567890'], [...'!@#$%&*()?'], [...'+=/\\_:;,"~']],
  },
  actions: [backspaceKey, spaceKey, clearKey, searchKey, closeKey],
}

/** The tabs above the keys. */
export const layoutPages = ['abc', 'num'] as const

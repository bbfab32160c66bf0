import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { StreamItem } from '../../../core/catalogue'
import { type Clock, systemClock } from '../../../core/clock'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { CatalogueSearch } from '../../../device/api'
import { FocusNode, type KeyHandler, type KeyPress, onKeys, type RemoteKey } from '../../ui/focus'
import { replaceSnackBar } from '../../ui/routes'
import type { AiStatus } from '../AiStatus'
import { SpokenPhrase, type Voice } from '../voice/SpokenPhrase'
import type { FavoriteGroupSuggestions } from './FavoriteGroupSuggestions'
import {
  backspaceKey,
  clearKey,
  KeyboardCursor,
  type KeyboardKeys,
  letterRows,
  spaceKey,
  withoutLastCharacter,
} from './KeyboardCursor'
import { type ResultColumn, ResultColumns, type ResultGroup } from './ResultColumns'
import type { TvSearchInputMode } from './TvSearchInputState'

export type TvSearchZone = 'header' | 'keyboard' | 'results' | 'suggestions'

export type TvSearchHeaderItem = 'mic' | 'query' | 'clear' | 'voiceTab' | 'keyboardTab' | 'aiToggle'

export const searchKey = 'BUSCAR'
const closeKey = '✕'

const keys: KeyboardKeys = {
  pages: {
    abc: letterRows,
    num: [[...'1234567890'], [...'!@#$%&*()?'], [...'+=/\\_:;,"~']],
  },
  actions: [backspaceKey, spaceKey, clearKey, searchKey, closeKey],
}

export const layoutPages = ['abc', 'num'] as const

interface Parts {
  search: CatalogueSearch
  aiStatus: Pick<AiStatus, 'hasValidKey' | 'isExpansionEnabled' | 'setExpansionEnabled'>
  suggestions: FavoriteGroupSuggestions
  languageCode: () => string
  /** Resolves when the viewer is back. */
  open: (item: StreamItem) => Promise<unknown>
  openAll: (column: ResultColumn, group: ResultGroup) => Promise<unknown>
  leaveUpwards: () => void
  /** The focus is in this screen, so that it may be moved. */
  isHere: () => boolean
  voice?: Voice
  clock?: Clock
}

const nothing = () => {}

/** What the TV's search shows, and where each key of the remote leads. */
export class TvSearchState {
  query = ''
  inputMode: TvSearchInputMode = 'voice'
  isKeyboardOpen = false
  zone: TvSearchZone = 'header'
  headerItem: TvSearchHeaderItem = 'mic'
  /** The tabs above the keys have the cursor: which of them. */
  layoutTab: number | undefined
  suggestionRow = 0
  suggestionIndex = 0
  isSearching = false
  /** Of the last search, until it is cleared. */
  results: ResultColumns | undefined
  /** The model was asked too often: so long until it may be asked again. */
  cooldownSeconds = 0
  readonly suggestions: FavoriteGroupSuggestions
  readonly spoken: SpokenPhrase
  readonly keyboard = new KeyboardCursor(keys)
  /** Holds the focus while the screen draws the cursor itself: on keys, results and suggestions. */
  readonly body = new FocusNode('tv_search_screen')
  readonly headerNodes: Record<TvSearchHeaderItem, FocusNode> = {
    mic: new FocusNode('tv_search_mic'),
    query: new FocusNode('tv_search_query'),
    clear: new FocusNode('tv_search_clear'),
    voiceTab: new FocusNode('tv_search_voice_tab'),
    keyboardTab: new FocusNode('tv_search_keyboard_tab'),
    aiToggle: new FocusNode('tv_search_gemini'),
  }
  private readonly parts: Parts
  private readonly searches = new Latest()
  private countdown?: Disposable

  constructor(parts: Parts) {
    this.parts = parts
    this.suggestions = parts.suggestions
    this.spoken = new SpokenPhrase(parts.voice)
    makeAutoObservable<this, 'parts' | 'searches' | 'countdown'>(
      this,
      {
        results: observableRef,
        suggestions: false,
        spoken: false,
        keyboard: false,
        body: false,
        headerNodes: false,
        parts: false,
        searches: false,
        countdown: false,
      },
      { autoBind: true },
    )
  }

  get hasSomethingToClear(): boolean {
    return this.query !== '' || this.results !== undefined
  }

  get headerItems(): TvSearchHeaderItem[] {
    return [
      'mic',
      'query',
      ...(this.hasSomethingToClear ? (['clear'] as const) : []),
      'voiceTab',
      'keyboardTab',
      ...(this.parts.aiStatus.hasValidKey ? (['aiToggle'] as const) : []),
    ]
  }

  get isKeyboardShown(): boolean {
    return this.inputMode === 'keyboard' && this.isKeyboardOpen
  }

  /** The remote has come from the tabs. */
  enter() {
    this.focusHeader(this.headerItem)
  }

  /** Another section has taken the place of this one, or the screen goes. */
  leave() {
    this.spoken.cancel()
  }

  stop() {
    this.leave()
    this.searches.end()
    this.countdown?.[Symbol.dispose]()
  }

  async runTvSearch(query: string) {
    if (!query) return
    const { search, languageCode } = this.parts
    const { movieGroups, seriesGroups } = this.suggestions
    const isWanted = this.searches.begin()
    this.query = query
    this.isSearching = true
    this.results = undefined
    try {
      const answer = await search.searchCatalogueWithAi({
        query,
        favoriteGroups: [...movieGroups, ...seriesGroups],
        languageCode: languageCode(),
      })
      if (!isWanted()) return
      runInAction(() => {
        this.isSearching = false
        if (answer.result) this.results = new ResultColumns(answer.result)
        else this.startCooldown(answer.waitSeconds)
        this.goOn()
      })
    } catch (error) {
      if (!isWanted()) return
      log.warn('[TvSearch]', error)
      replaceSnackBar('No se pudo completar la búsqueda.', { error: true })
      runInAction(() => {
        this.isSearching = false
        this.goOn()
      })
    }
  }

  /** From a search that has ended to what the viewer will want next. */
  private goOn() {
    if (!this.parts.isHere()) this.zone = 'header'
    else if (!this.results) this.focusHeader('query')
    else if (!this.results.isEmpty) this.enterResults()
    else this.focusHeader(this.inputMode === 'voice' ? 'mic' : 'clear')
  }

  async refreshSuggestions() {
    if (this.results) return
    await this.suggestions.refresh()
    const { rows } = this.suggestions
    if (this.zone !== 'suggestions' || rows[this.suggestionRow]?.items[this.suggestionIndex]) return
    // The title under the cursor has gone.
    if (rows.length) this.placeOnSuggestion(0, 0)
    else if (this.parts.isHere()) this.focusHeader('mic')
    else this.zone = 'header'
  }

  async captureVoiceQuery() {
    if (this.spoken.phase !== 'idle' || this.isSearching || this.cooldownSeconds > 0) return
    const words = await this.spoken.hear()
    if (words === undefined)
      replaceSnackBar('Voz no disponible. Usa el teclado en pantalla.', { icon: 'microphone' })
    else await this.runTvSearch(words)
  }

  switchTvSearchInputMode(mode: TvSearchInputMode) {
    this.inputMode = mode
    this.isKeyboardOpen = mode === 'keyboard'
  }

  clearSearch() {
    this.searches.end()
    this.query = ''
    this.results = undefined
    this.isSearching = false
    void this.refreshSuggestions()
    this.focusHeader('query')
  }

  deleteLastCharacter() {
    this.query = withoutLastCharacter(this.query)
  }

  activateHeaderItem(item: TvSearchHeaderItem) {
    const { aiStatus } = this.parts
    const activate: Record<TvSearchHeaderItem, () => void> = {
      mic: () => void this.captureVoiceQuery(),
      query: () => this.activateQueryField(),
      clear: () => this.clearSearch(),
      voiceTab: () => this.switchTvSearchInputMode('voice'),
      keyboardTab: () => {
        this.switchTvSearchInputMode('keyboard')
        this.enterKeyboard()
      },
      aiToggle: () => void aiStatus.setExpansionEnabled(!aiStatus.isExpansionEnabled),
    }
    activate[item]()
  }

  /** The focus has come to a part of the header, maybe by a tap. */
  noteHeaderFocus(item: TvSearchHeaderItem) {
    this.zone = 'header'
    this.headerItem = item
  }

  /** The focus has come to the body by itself: by a tap beside everything, or because a part of the header has gone. */
  noteBodyFocus() {
    if (this.zone === 'header') this.focusHeader(this.headerItem)
  }

  /** Keys that a part of the header answers itself, also while they are held. */
  readonly keysOfHeader =
    (item: TvSearchHeaderItem): KeyHandler =>
    press => {
      if (press.phase === 'up') return false
      if (this.spoken.phase !== 'idle') return this.onKey(press)
      if (item === 'query' && ['Backspace', 'Delete'].includes(press.event.key)) {
        this.deleteLastCharacter()
        return true
      }
      const moves = {
        left: () => this.moveInHeader(item, -1),
        right: () => this.moveInHeader(item, 1),
        up: () => this.parts.leaveUpwards(),
        down: () => this.moveDownFromHeader(),
      }
      return onKeys(moves, { repeats: true })(press)
    }

  /** All keys that nothing else has used. One press is one step. */
  readonly onKey: KeyHandler = press => {
    if (press.phase === 'up') return false
    const key = press.key === 'escape' ? 'back' : press.key
    if (this.spoken.phase !== 'idle') {
      if (press.phase === 'down' && key === 'ok') this.spoken.finish()
      if (press.phase === 'down' && key === 'back') this.spoken.cancel()
      return true
    }
    if (this.isSearching) return true
    if (key === 'search') {
      if (press.phase === 'down') void this.captureVoiceQuery()
      return true
    }
    if (this.type(press)) return true
    const act = key && this.movesOfZone()[key]
    if (!act) return false
    if (press.phase === 'down') act()
    return true
  }

  pressKeyboardKey(key: string) {
    const press: Record<string, () => void> = {
      [backspaceKey]: () => this.deleteLastCharacter(),
      [spaceKey]: () => this.write(' '),
      [clearKey]: () => this.clearSearch(),
      [searchKey]: () => {
        if (!this.query) return
        this.isKeyboardOpen = false
        void this.runTvSearch(this.query)
      },
      [closeKey]: () => {
        this.isKeyboardOpen = false
        this.focusHeader('keyboardTab')
      },
    }
    ;(press[key] ?? (() => this.write(key)))()
  }

  tapKey(key: string) {
    this.layoutTab = undefined
    this.focusBody('keyboard')
    this.pressKeyboardKey(key)
  }

  selectLayout(index: number) {
    this.layoutTab = undefined
    this.keyboard.showPage(layoutPages[index]!)
    this.focusBody('keyboard')
  }

  /** A tap on a row does what OK does there. */
  tapRow(column: ResultColumn, row: number) {
    this.results?.focus(column, row)
    this.focusBody('results')
    this.activateResultRow()
  }

  tapSuggestion(row: number, index: number) {
    this.placeOnSuggestion(row, index)
    this.focusBody('suggestions')
    this.openSuggestion()
  }

  private focusHeader(item: TvSearchHeaderItem) {
    const present = this.headerItems.includes(item) ? item : 'mic'
    this.noteHeaderFocus(present)
    this.headerNodes[present].focus()
  }

  private focusBody(zone: Exclude<TvSearchZone, 'header'>) {
    this.zone = zone
    this.body.focus()
  }

  private moveInHeader(item: TvSearchHeaderItem, step: 1 | -1) {
    const next = this.headerItems[this.headerItems.indexOf(item) + step]
    if (next) this.focusHeader(next)
  }

  private moveDownFromHeader() {
    if (this.isKeyboardShown) this.enterKeyboard()
    else this.enterContent()
  }

  /** Below header and keyboard: what was found, or what is suggested. */
  private enterContent() {
    if (this.results && !this.results.isEmpty) this.enterResults()
    else if (!this.results && !this.isSearching) this.enterSuggestions()
  }

  private activateQueryField() {
    if (this.inputMode === 'voice') return void this.captureVoiceQuery()
    const query = this.query.trim()
    this.isKeyboardOpen = !query
    if (query) void this.runTvSearch(query)
    else this.enterKeyboard()
  }

  private enterKeyboard() {
    this.layoutTab = undefined
    this.keyboard.place(0, 0)
    this.focusBody('keyboard')
  }

  private enterResults() {
    this.results?.reset()
    this.isKeyboardOpen = false
    this.focusBody('results')
  }

  private enterSuggestions() {
    if (!this.suggestions.rows.length) return
    this.placeOnSuggestion(0, 0)
    this.isKeyboardOpen = false
    this.focusBody('suggestions')
  }

  private placeOnSuggestion(row: number, index: number) {
    this.suggestionRow = row
    this.suggestionIndex = index
  }

  private movesOfZone(): Partial<Record<RemoteKey, () => void>> {
    switch (this.zone) {
      case 'header':
        return {}
      case 'keyboard':
        return this.layoutTab === undefined ? this.movesOnKeys() : this.movesOnLayoutTabs(this.layoutTab)
      case 'results':
        return this.results ? this.movesInResults(this.results) : {}
      case 'suggestions':
        return this.movesInSuggestions()
    }
  }

  private movesOnLayoutTabs(tab: number): Partial<Record<RemoteKey, () => void>> {
    return {
      left: () => (this.layoutTab = Math.max(0, tab - 1)),
      right: () => (this.layoutTab = Math.min(layoutPages.length - 1, tab + 1)),
      up: () => {
        this.layoutTab = undefined
        this.focusHeader('keyboardTab')
      },
      down: () => {
        this.layoutTab = undefined
        this.keyboard.place(0, 0)
      },
      ok: () => this.selectLayout(tab),
    }
  }

  private movesOnKeys(): Partial<Record<RemoteKey, () => void>> {
    const { keyboard } = this
    const leave = () => this.focusHeader('keyboardTab')
    const { isOnActions } = keyboard
    return {
      left: () => keyboard.move('left') || isOnActions || leave(),
      right: () => void keyboard.move('right'),
      up: () => {
        if (!keyboard.move('up')) this.layoutTab = layoutPages.indexOf(keyboard.page as 'abc' | 'num')
      },
      down: () => keyboard.move('down') || this.enterContent(),
      ok: () => this.pressKeyboardKey(keyboard.key),
      back: isOnActions ? nothing : leave,
    }
  }

  private movesInResults(results: ResultColumns): Partial<Record<RemoteKey, () => void>> {
    const { column } = results
    return {
      left: () => results.moveAcross(-1),
      right: () => results.moveAcross(1),
      down: () => column.focusRow(column.focusedRow + 1),
      up: () => {
        if (column.focusedRow > 0) column.focusRow(column.focusedRow - 1)
        else if (this.inputMode === 'voice') this.focusHeader('mic')
        else {
          this.isKeyboardOpen = true
          this.enterKeyboard()
        }
      },
      ok: () => this.activateResultRow(),
      back: () => this.focusHeader(this.hasSomethingToClear ? 'query' : 'mic'),
    }
  }

  private activateResultRow() {
    const column = this.results?.column
    const row = column?.rows[column.focusedRow]
    if (!column || !row) return
    if (row.kind === 'header') column.toggle(row.group)
    else if (row.item) void this.parts.open(row.item)
    else void this.parts.openAll(column, row.group)
  }

  private movesInSuggestions(): Partial<Record<RemoteKey, () => void>> {
    const { rows } = this.suggestions
    const last = (rows[this.suggestionRow]?.items.length ?? 0) - 1
    return {
      left: () => (this.suggestionIndex = Math.max(0, this.suggestionIndex - 1)),
      right: () => (this.suggestionIndex = Math.min(last, this.suggestionIndex + 1)),
      down: () => rows[this.suggestionRow + 1] && this.placeOnSuggestion(this.suggestionRow + 1, 0),
      up: () => {
        if (this.suggestionRow > 0) this.placeOnSuggestion(this.suggestionRow - 1, 0)
        else this.focusHeader(this.inputMode === 'keyboard' ? 'keyboardTab' : 'mic')
      },
      ok: () => this.openSuggestion(),
      back: () => this.focusHeader('query'),
    }
  }

  private openSuggestion() {
    const item = this.suggestions.rows[this.suggestionRow]?.items[this.suggestionIndex]
    if (item) void this.parts.open(item)
  }

  /** Somebody has a real keyboard at hand. */
  private type({ event }: KeyPress): boolean {
    if (this.zone !== 'header' && this.zone !== 'keyboard') return false
    if ([...event.key].length === 1) this.write(event.key)
    else if (event.key === 'Backspace' && this.zone === 'keyboard' && this.query) this.deleteLastCharacter()
    else return false
    return true
  }

  private write(text: string) {
    this.query += text
  }

  private startCooldown(seconds: number) {
    this.countdown?.[Symbol.dispose]()
    this.cooldownSeconds = seconds
    this.countdown = (this.parts.clock ?? systemClock).every(1000, () =>
      runInAction(() => {
        this.cooldownSeconds--
        if (this.cooldownSeconds < 1) this.countdown?.[Symbol.dispose]()
      }),
    )
  }
}

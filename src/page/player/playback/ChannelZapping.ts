import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { type StreamItem, streamItemKey } from '../../../core/catalog'
import { type Clock, SingleTimer } from '../../../core/clock'
import { Latest } from '../../../core/latest'
import { log } from '../../../core/log'
import type { ChannelZapList } from './playerInput'
import type { ScreenPlayback } from './ScreenPlayback'

const bannerMs = 1500
const accountCheckMs = 3000
const connectionCheckMs = 5000
const recreateCheckMs = 12_000

export interface ParentalLock {
  isLocked(channel: StreamItem): boolean
  /** Asks for the PIN if the channel is locked. Returns whether the viewer may watch it. */
  maySee(channel: StreamItem): Promise<boolean>
}

export interface ZappingOptions {
  playback: ScreenPlayback
  clock: Clock
  zapList: ChannelZapList | undefined
  /** True if zapping stops at both ends of the list instead of wrapping around. */
  stopsAtEnds?: boolean
  /** Returns the title of the channel's current programme. Omitted by players that don't show it. */
  currentProgramme?: (channel: Pick<StreamItem, 'name' | 'additionalInfoJson'>) => Promise<string | undefined>
  /** Zapping skips locked channels. Choosing one in the channel list asks for the PIN. */
  parental: ParentalLock
  /** Called when another channel has been chosen, to end everything that belongs to the previous one. */
  onSwitch: () => void
  onSwitched: () => void
  onListClosed?: () => void
  /**
   * Called when a channel hasn't started after 5 s and is requested again, unless the provider account is known to be
   * the reason.
   */
  onDelay?: () => void
}

/** Changes channels: by swipe, by key and from the channel list. */
export class ChannelZapping {
  isListOpen = false
  /** Name of the channel just zapped to, shown briefly. */
  banner?: { forward: boolean; name: string } = undefined
  programme?: string = undefined
  isSwitching = false
  /** Index of the last channel zapped to. The current channel may be another one, chosen from the list. */
  #place = 0
  readonly #choices = new Latest()
  readonly #programmes = new Latest()
  readonly #bannerTimer: SingleTimer
  readonly #accountTimer: SingleTimer
  readonly #connectionTimer: SingleTimer
  readonly #recreateTimer: SingleTimer
  readonly #options: ZappingOptions

  constructor(options: ZappingOptions) {
    this.#options = options
    this.#bannerTimer = new SingleTimer(options.clock)
    this.#accountTimer = new SingleTimer(options.clock)
    this.#connectionTimer = new SingleTimer(options.clock)
    this.#recreateTimer = new SingleTimer(options.clock)
    makeAutoObservable(this, { banner: observableRef })
  }

  get zapList(): ChannelZapList | undefined {
    const { playback, zapList } = this.#options
    return playback.isLive && zapList?.channels.length ? zapList : undefined
  }

  isCurrent(channel: StreamItem): boolean {
    const { channel: current } = this.#options.playback
    return current !== undefined && streamItemKey(current) === streamItemKey(channel)
  }

  openChannelList() {
    this.isListOpen = this.zapList !== undefined
  }

  closeChannelList() {
    this.isListOpen = false
    this.#options.onListClosed?.()
  }

  async selectChannelFromList(channel: StreamItem) {
    if (!(await this.#options.parental.maySee(channel))) return
    if (this.isCurrent(channel) || (await this.switchChannel(channel))) this.closeChannelList()
  }

  /**
   * Changes to the next or previous channel. Pass `isHeld` for the repeats of a held key: the channel then only opens
   * if the viewer stops there.
   */
  zapBy(forward: boolean, { isHeld = false } = {}) {
    const { channels = [], loadMore, loadAll } = this.zapList ?? {}
    const current = this.placeOfCurrent(channels)
    if (forward && current > channels.length - 20) void loadMore?.()
    // Zapping backwards from the first channel leads to the very last one.
    const isLastNext = !forward && current === 0 && !this.#options.stopsAtEnds
    // That channel, or the current one if a refresh has moved it down the list, may not have been loaded yet.
    if (loadAll && (isLastNext || current < 0)) void this.zapWithinAll(loadAll, forward, isHeld)
    else this.zapWithinLoaded(forward, isHeld)
  }

  /** Loads the whole list before zapping, unless the viewer has chosen another channel by then. */
  private async zapWithinAll(loadAll: () => Promise<void>, forward: boolean, isHeld: boolean) {
    const { playback } = this.#options
    const { channel } = playback
    await loadAll().catch(error => log.warn('[VideoPlayerScreen] channels:', error))
    if (playback.channel === channel) this.zapWithinLoaded(forward, isHeld)
  }

  private zapWithinLoaded(forward: boolean, isHeld: boolean) {
    const { stopsAtEnds = false, parental } = this.#options
    const { channels = [] } = this.zapList ?? {}
    const current = this.placeOfCurrent(channels)
    // If the current channel isn't in the list, zapping starts at the first one.
    const direction = forward || current < 0 ? 1 : -1
    const count = channels.length
    // Checks one channel at a time, because filtering a long list first would cause a noticeable delay.
    for (let step = 1; step <= count; step++) {
      const place = current + direction * step
      this.#place = stopsAtEnds ? place : (place + count) % count
      const next = channels[this.#place]
      if (!next) return
      if (this.isCurrent(next) || !next.url.trim() || parental.isLocked(next)) continue
      void this.switchChannel(next, forward, isHeld)
      return
    }
  }

  /**
   * Finds the current channel in the list. Checks the last position first, because a list may be long and contain a
   * channel twice.
   */
  private placeOfCurrent(channels: readonly StreamItem[]): number {
    const last = channels[this.#place]
    return last && this.isCurrent(last) ? this.#place : channels.findIndex(channel => this.isCurrent(channel))
  }

  /**
   * Returns false if the channel is already current or has no address, if switching fails, or if the viewer chooses
   * another channel or leaves in the meantime.
   */
  async switchChannel(channel: StreamItem, forward?: boolean, isHeld = false): Promise<boolean> {
    const { playback, onSwitch, onSwitched } = this.#options
    if (playback.isClosed || !channel.url.trim() || this.isCurrent(channel)) return false
    const isWanted = this.#choices.begin()
    this.isSwitching = true
    this.cancelSwitchWatchdog()
    this.hideBanner()
    if (forward !== undefined) this.showBanner(channel.name, forward)
    onSwitch()
    const switched = playback.switchLiveChannel(channel, { inPassing: isHeld })
    // Starts the watchdog without waiting for `switched`: a server may accept the connection and then send nothing.
    this.startSwitchWatchdog()
    this.programme = undefined
    void this.loadEpgNow()
    try {
      await switched
    } catch (error) {
      if (!isWanted()) return false
      this.cancelSwitchWatchdog()
      log.error(`[VideoPlayerScreen] switchChannel open error for ${channel.name}:`, error)
      playback.fail(`Error al cambiar de canal: ${error instanceof Error ? error.message : error}`)
      runInAction(() => (this.isSwitching = false))
      return false
    }
    if (!isWanted() || playback.isClosed) return false
    runInAction(() => (this.isSwitching = false))
    onSwitched()
    if (playback.snapshot.remedy === 'newPlayer') await playback.recreatePlayerInPlace()
    return true
  }

  /** Loads the current programme. Call this whenever it is shown, because the previous one may have ended. */
  async loadEpgNow() {
    const isWanted = this.#programmes.begin()
    const { playback, currentProgramme } = this.#options
    const channel = playback.channel ?? { name: playback.title, additionalInfoJson: null }
    if (!currentProgramme || !playback.isLive || !channel.name.trim()) return
    const programme = await currentProgramme(channel).catch(() => undefined)
    if (isWanted()) runInAction(() => (this.programme = programme))
  }

  /**
   * If the channel doesn't start, requests it again after 5 s, creates a new player after 12 s, and shows an error
   * after another 12 s.
   */
  startSwitchWatchdog() {
    const { playback } = this.#options
    // Checks the account first, because the connection check uses the result.
    this.#accountTimer.start(accountCheckMs, () => playback.isReady || playback.checkAccount())
    this.#connectionTimer.start(connectionCheckMs, () => {
      if (playback.isReady || playback.snapshot.remedy === 'newPlayer') return
      if (!playback.account.text) this.#options.onDelay?.()
      void playback.player?.reload('engineError').catch(() => {})
    })
    this.#recreateTimer.start(recreateCheckMs, () => {
      this.#connectionTimer.stop()
      if (playback.isReady) return
      void playback.recreatePlayerInPlace()
      this.#recreateTimer.start(recreateCheckMs, () => playback.fail('Error al abrir media'))
    })
  }

  cancelSwitchWatchdog() {
    this.#accountTimer.stop()
    this.#connectionTimer.stop()
    this.#recreateTimer.stop()
  }

  close() {
    this.#choices.end()
    this.#programmes.end()
    this.#bannerTimer.stop()
    this.cancelSwitchWatchdog()
  }

  private showBanner(name: string, forward: boolean) {
    this.banner = { name, forward }
    this.#bannerTimer.start(bannerMs, () => this.hideBanner())
  }

  private hideBanner() {
    this.#bannerTimer.stop()
    this.banner = undefined
  }
}

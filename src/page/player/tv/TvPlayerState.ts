import { makeAutoObservable, observableRef } from 'mobx'
import type { StreamItem } from '../../../core/catalog'
import { SingleTimer } from '../../../core/clock'
import { type EpisodePlace, seasonEpisodes } from '../../../core/player/episodes'
import type { SectionId } from '../../window/SectionScope'
import type { ChannelZapping } from '../playback/ChannelZapping'
import type { ControlsVisibility } from '../playback/ControlsVisibility'
import type { NextEpisode } from '../playback/NextEpisode'
import { PlayerRun, type PlayerServices } from '../playback/PlayerRun'
import type { PlayerInput } from '../playback/playerInput'
import { ScreenLevels } from '../playback/ScreenLevels'
import type { ScreenPlayback } from '../playback/ScreenPlayback'
import { SeekTarget } from './SeekTarget'
import { TrackChoice } from './TrackChoice'
import { controlButtons, missingFor, nextRate, type TvControlButton, type TvPlayerAction } from './tvControls'

/** The part of the TV player that the arrow keys and OK currently act on. */
export type TvPlayerZone = 'controls' | 'seekBar'

export type TvPlayerPanel = 'none' | 'channels' | 'groups' | 'audio' | 'subtitles' | 'chapters'

const noticeMs = 2000
/** Length of the countdown to the next episode. */
export const countdownSeconds = 8

export interface TvPlayerEvents {
  /**
   * Called when the viewer leaves, with the section to open; undefined to return to the page that opened the player.
   */
  onExit: (section: SectionId | undefined) => void
  onGroupChosen: (group: string) => void
  /** Called when the viewer asks for help after repeated failures. */
  onHelp: () => void
}

export interface TvPlayerNotice {
  icon: 'fullscreen' | 'aspect' | 'info'
  text: string
}

/** State and logic of the TV player. `tvPlayerKeys` handles its keys. */
export class TvPlayerState {
  zone: TvPlayerZone = 'controls'
  panel: TvPlayerPanel = 'none'
  focusedButton = 0
  /** True if the viewer has moved the cursor from "Reintentar" to the help button on the error page. */
  private hasLeftRetry = false
  notice?: TvPlayerNotice = undefined
  readonly run: PlayerRun
  readonly playback: ScreenPlayback
  readonly controls: ControlsVisibility
  readonly zapping: ChannelZapping
  readonly nextEpisode: NextEpisode
  readonly seeking: SeekTarget
  readonly tracks: TrackChoice
  readonly levels: ScreenLevels
  readonly #noticeTimer: SingleTimer
  readonly #services: PlayerServices
  readonly #events: TvPlayerEvents

  constructor(input: PlayerInput, services: PlayerServices, events: TvPlayerEvents) {
    this.#services = services
    this.#events = events
    this.levels = new ScreenLevels(services.preferences, services.clock, () => this.playback)
    this.run = new PlayerRun(input, services, {
      controls: { autoHideMs: () => 5000, isKept: () => this.areControlsInUse },
      announcement: {
        countdownSeconds,
        isDue: ({ positionMs, durationMs, hasEnded }) => hasEnded || durationMs - positionMs < 9000,
        onShown: () => this.controls.showControls(),
      },
      zapping: { stopsAtEnds: true },
      progressIntervalMs: 30_000,
      volume: this.levels.of('volume'),
      settles: false,
      mayShowInPicture: () => false,
      onTitleBegun: () => void this.tracks.load(),
      onTitleLeft: () => this.leaveTitle(),
    })
    const { playback, controls, zapping, nextEpisode } = this.run
    this.playback = playback
    this.controls = controls
    this.zapping = zapping
    this.nextEpisode = nextEpisode
    this.seeking = new SeekTarget(playback, services.clock)
    this.tracks = new TrackChoice(playback)
    this.#noticeTimer = new SingleTimer(services.clock)
    makeAutoObservable(this, { run: false, notice: observableRef })
    this.focusedButton = this.buttons.findIndex(({ action }) => action === 'playPause')
  }

  get input(): PlayerInput {
    return this.run.input
  }

  get buttons(): readonly TvControlButton[] {
    return controlButtons(this)
  }

  /** True if the title, seek bar and buttons are visible. An error message hides them, but not an open panel. */
  get areControlsShown(): boolean {
    return this.controls.isVisible && !this.playback.errorText
  }

  /** Episodes of the current season. */
  get episodes() {
    const queue = this.input.episodeQueue
    return queue ? seasonEpisodes(queue) : []
  }

  get nextTitle(): string {
    const queue = this.input.episodeQueue
    const place = this.run.nextPlace
    const episode = queue && place && queue.seasons[place.seasonKey]?.[place.index]
    return episode ? queue.displayNameFor(episode) : ''
  }

  isWatched(episodeId: string): boolean {
    return episodeId.trim() !== '' && this.#services.catalog.favorites.isEpisodeWatched(episodeId)
  }

  exit() {
    const { isLive, progressContext, returnsToOpener } = this.input
    if (returnsToOpener) return this.#events.onExit(undefined)
    // Downloads belong to no section.
    const section = progressContext && (progressContext.type === 'series' ? 'series' : 'movies')
    this.#events.onExit(isLive ? 'live' : section)
  }

  hideControls() {
    this.run.sendControlsAway()
    this.zone = 'controls'
  }

  moveTo(zone: TvPlayerZone) {
    if (zone === 'controls' || this.seeking.isPossible) this.zone = zone
  }

  moveAlongButtons(step: 1 | -1) {
    this.focusedButton = Math.max(0, Math.min(this.focusedButton + step, this.buttons.length - 1))
  }

  openPanel(panel: TvPlayerPanel) {
    this.panel = panel
  }

  closePanel() {
    this.panel = 'none'
    this.controls.showControls()
  }

  pressFocused() {
    const button = this.buttons[this.focusedButton]
    if (button) this.press(button.action)
  }

  press(action: TvPlayerAction) {
    const missing = missingFor(action, this)
    if (missing) this.tell({ icon: 'info', text: missing })
    else this.perform(action)
  }

  zapBy(forward: boolean, isHeld = false) {
    this.zapping.zapBy(forward, { isHeld })
  }

  /** Plays a channel chosen in the channel list, after asking for the PIN if necessary. */
  async pickChannel(channel: StreamItem) {
    if (!(await this.#services.parental.maySee(channel))) return
    this.closePanel()
    await this.zapping.switchChannel(channel)
  }

  pickGroup(group: string) {
    this.#events.onGroupChosen(group)
  }

  get isHelpFocused(): boolean {
    return this.hasLeftRetry && this.playback.hasFailedOften
  }

  focusHelp(isWanted: boolean) {
    this.hasLeftRetry = isWanted
  }

  openHelp() {
    this.#events.onHelp()
  }

  retry() {
    this.hasLeftRetry = false
    this.controls.showControls()
    void this.playback.retry()
  }

  toggleMute() {
    this.levels.toggleSound()
  }

  playEpisode(place: EpisodePlace) {
    this.closePanel()
    return this.run.playEpisode(place)
  }

  /** True while the seek bar, a panel or the countdown is in use: the controls then stay visible. */
  private get areControlsInUse(): boolean {
    return this.zone === 'seekBar' || this.panel !== 'none' || this.nextEpisode.countdown !== undefined
  }

  private perform(action: TvPlayerAction) {
    const { playback, seeking } = this
    switch (action) {
      case 'playPause':
        return void playback.togglePlayPause()
      case 'seekBack':
        return seeking.seekBy(-10)
      case 'seekFwd':
        return seeking.seekBy(10)
      case 'channelPrev':
        return this.zapBy(false)
      case 'channelNext':
        return this.zapBy(true)
      case 'nextEpisode':
        return this.run.playNextEpisode()
      case 'speed':
        return void playback.setRate(nextRate(playback.rate))
      case 'videoFit':
        return this.toggleFit()
      case 'wholeScreen':
        return this.run.fullScreen.toggle()
      case 'mute':
        return this.toggleMute()
      case 'exit':
        return this.exit()
      default:
        this.openPanel(action)
    }
  }

  private toggleFit() {
    const { isFilled } = this.run
    void this.run.toggleFill()
    this.tell(
      isFilled
        ? { icon: 'aspect', text: 'Formato original' }
        : { icon: 'fullscreen', text: 'Pantalla completa' },
    )
  }

  private tell(notice: TvPlayerNotice) {
    this.notice = notice
    this.#noticeTimer.start(noticeMs, () => this.forgetNotice())
  }

  private forgetNotice() {
    this.notice = undefined
  }

  private leaveTitle() {
    this.panel = 'none'
    this.zone = 'controls'
    this.seeking.drop()
    this.tracks.forget()
  }
}

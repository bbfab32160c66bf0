import type { RemoteKey } from '../../ui/focus'
import type { PlayerInput } from '../playback/playerInput'
import { PlayingScreen } from '../playback/screen.fixture'
import { TvPlayerState } from './TvPlayerState'
import { handleTvPlayerKey } from './tvPlayerKeys'

export class TvTestScreen extends PlayingScreen<TvPlayerState> {
  /** Where the viewer went from the player: a section, a group, "help", or undefined for the page that opened it. */
  readonly left: (string | undefined)[] = []
  readonly state: TvPlayerState

  constructor(input: PlayerInput) {
    super()
    this.state = new TvPlayerState(input, this.services as never, {
      onExit: section => this.left.push(section),
      onGroupChosen: group => this.left.push(group),
      onHelp: () => this.left.push('help'),
    })
  }

  static async playing(input: PlayerInput) {
    const screen = new TvTestScreen(input)
    await screen.play()
    return screen
  }

  /** Presses keys of the remote one after another. */
  press(...keys: RemoteKey[]) {
    for (const key of keys) this.hold(key, 0)
  }

  /** Holds one key for a number of repeats. */
  hold(key: RemoteKey, repeats: number) {
    const event = {} as KeyboardEvent
    handleTvPlayerKey(this.state, { key, phase: 'down', event })
    for (let turn = 0; turn < repeats; turn++) handleTvPlayerKey(this.state, { key, phase: 'repeat', event })
    handleTvPlayerKey(this.state, { key, phase: 'up', event })
  }
}

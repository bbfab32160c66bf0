import type { PlayerInput } from '../playback/playerInput'
import { PlayingScreen } from '../playback/screen.fixture'
import { VideoPlayerState } from './VideoPlayerState'

export class TestScreen extends PlayingScreen<VideoPlayerState> {
  readonly state: VideoPlayerState

  constructor(input: PlayerInput) {
    super()
    this.state = new VideoPlayerState(input, this.services as never)
  }

  static async playing(input: PlayerInput) {
    const screen = new TestScreen(input)
    await screen.play()
    return screen
  }
}

/*
 * Shows the player's controls over a still backdrop, in one frame per situation. Each frame starts
 * a test screen for its input, waits, lets the caller's `arrange` bring the player into the wanted
 * state, and only then stores the player, which makes the overlay appear. The phone frames and the
 * channel list are rendered on every device, the TV frames only in the TV layout.
 */
import { useEffect, useState } from 'react'
import { PlayerNotices } from '../../player/phone/notices'
import { PlayerControlsOverlay } from '../../player/phone/PlayerControlsOverlay'
import { TestScreen } from '../../player/phone/screen.fixture'
import type { VideoPlayerState } from '../../player/phone/VideoPlayerState'
import { ChannelListPanel } from '../../player/playback/ChannelListPanel'
import type { PlayerInput } from '../../player/playback/playerInput'
import { channels, episode, film, onAir } from '../../player/playback/screen.fixture'
import { TvNextEpisodeCard } from '../../player/tv/overlays'
import { TvPlayerOverlay } from '../../player/tv/TvPlayerOverlay'
import type { TvPlayerState } from '../../player/tv/TvPlayerState'
import { TvTestScreen } from '../../player/tv/tvScreen.fixture'
import { Artwork } from '../../ui/artwork/Artwork'
import { showSnackBar } from '../../ui/routes'
import { useDeviceLayout } from '../../window/layout'

/**
 * `as const` keeps 'relative' and 'hidden' as literal types, which the `style` prop demands; as
 * plain strings they would not compile. The TV frames spread this object and replace the height
 * with 540.
 */
const picture = { position: 'relative', height: 393, overflow: 'hidden', background: '#26343c' } as const

interface Props {
  input: PlayerInput
  /** Called once the player is playing. */
  arrange?: (player: VideoPlayerState) => void
}

/** The controls of the phone and tablet player. Its test clock has stopped, so that they neither change nor hide. */
const PlayerControls = ({ input, arrange }: Props) => {
  // Undefined until the test screen is ready; until then only the backdrop is drawn.
  const [player, setPlayer] = useState<VideoPlayerState>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: made once
  useEffect(() => {
    // Runs once per mount, so a later change of `input` or `arrange` has no effect.
    void TestScreen.playing(input).then(async screen => {
      await screen.wait(156)
      // Comes before `setPlayer`, so that the overlay's first render already finds the arranged
      // state.
      arrange?.(screen.state)
      setPlayer(screen.state)
    })
  }, [])
  return (
    <div style={picture}>
      <Artwork src="backdrops/niebla.jpg" />
      {player && (
        <>
          <PlayerControlsOverlay player={player} onClose={() => showSnackBar('Cerrar')} />
          <PlayerNotices player={player} />
        </>
      )}
    </div>
  )
}

interface TvProps {
  input: PlayerInput
  /**
   * Required here, unlike in the phone frames: every TV frame sets up a state of its own.
   */
  arrange: (player: TvPlayerState) => void
}

const TvControls = ({ input, arrange }: TvProps) => {
  const [player, setPlayer] = useState<TvPlayerState>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: made once
  useEffect(() => {
    void TvTestScreen.playing(input).then(async screen => {
      await screen.wait(156)
      // Shown for every TV frame, before `arrange` moves about in the controls. The phone frames
      // leave this call to `arrange`.
      screen.state.controls.showControls()
      arrange(screen.state)
      setPlayer(screen.state)
    })
  }, [])
  return (
    <div style={{ ...picture, height: 540 }}>
      <Artwork src="backdrops/niebla.jpg" />
      {player && <TvPlayerOverlay player={player} />}
      {player && input.episodeQueue && <TvNextEpisodeCard player={player} secondsLeft={5} />}
    </div>
  )
}

/**
 * The layout hook is called inside the JSX, yet on every render, because it is the left operand of
 * `&&`. Moving it into the conditional part would break React's rule that hooks run in the same
 * order each time.
 */
export const Player = () => (
  <>
    <PlayerControls input={film} arrange={player => player.controls.showControls()} />
    <PlayerControls input={episode} arrange={player => player.seekSteps.addSeekStep(true)} />
    <PlayerControls input={onAir} arrange={player => player.zapping.zapBy(true)} />
    <div style={picture}>
      <Artwork src="backdrops/niebla.jpg" />
      <ChannelListPanel
        channels={channels}
        hasMore={false}
        currentChannel={channels[1]}
        onSelectChannel={({ name }) => showSnackBar(name)}
        listLabel="Todos"
      />
    </div>
    {useDeviceLayout().tvLayout && (
      <>
        <TvControls input={onAir} arrange={player => player.moveAlongButtons(1)} />
        <TvControls
          input={film}
          arrange={player => {
            // Moves to the seek bar first, then seeks by 90, so the frame shows both the selected
            // bar and a seek under way.
            player.moveTo('seekBar')
            player.seeking.seekBy(90)
          }}
        />
        <TvControls input={episode} arrange={player => player.press('speed')} />
      </>
    )}
  </>
)

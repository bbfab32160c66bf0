/*
 * Plays up to three pictures at once: two controllers made from one device connection, and a
 * preview player on the same device that is drawn only while it has a stream. The effect creates
 * them once, hands the controls to the test through the window, and then lets the page render.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { memoryPreferences } from '../../src/core/preferences'
import { DeviceConnection } from '../../src/page/app/connection'
import { PreviewPlayer, playersOf } from '../../src/page/live/PreviewPlayer'
import { VideoPreviewLoader } from '../../src/page/live/VideoPreviewLoader'
import { PlayerController } from '../../src/page/player/PlayerController'
import { VideoView } from '../../src/page/player/VideoView'

interface Stream {
  url: string
  title: string
}

type Players = Record<'full' | 'preview', PlayerController>

/**
 * Shows a full-size picture with a small preview in its corner, each with its own player. Tests control both through
 * `players`, and play a stream in the TV's preview with `showOnTv`.
 */
export const TwoPlayers = observer(() => {
  const [players, setPlayers] = useState<Players>()
  const [tv, setTv] = useState<PreviewPlayer>()
  useEffect(() => {
    const { device } = new DeviceConnection(() => {})
    // Made once and reused by each call of `showOnTv`; the `tv` state only decides whether its
    // picture is drawn.
    const onTv = new PreviewPlayer(playersOf({ device, preferences: memoryPreferences() }))
    const showOnTv = (stream?: Stream) => {
      // Without a stream this sets undefined, which takes the preview off the page, and the player
      // is stopped below.
      setTv(stream && onTv)
      if (stream) void onTv.open(stream, 200)
      else onTv.stop()
    }
    const create = () => PlayerController.create(device.player)
    void Promise.all([create(), create()]).then(([full, preview]) => {
      // Must come before `setPlayers`: the element with `data-focus` is drawn only after that, and
      // `openTestPage` waits for such an element, so a test finds these controls ready.
      Object.assign(window, { players: { full, preview }, showOnTv })
      setPlayers({ full, preview })
    })
  }, [])
  if (!players) return null
  return (
    <div style={{ height: '100%', position: 'relative' }}>
      <VideoView output={players.full.output} fit="contain" />
      <div style={{ position: 'absolute', top: 16, right: 16, width: 320, height: 180 }} data-preview>
        <VideoView output={players.preview.output} fit="cover" />
      </div>
      {tv && (
        <div style={{ position: 'absolute', bottom: 16, right: 16, width: 320, height: 180 }}>
          <VideoPreviewLoader picture={tv} />
        </div>
      )}
      <output data-focus="state" style={{ position: 'absolute', top: 0, left: 0, background: '#000' }}>
        {players.full.state.health} {players.preview.state.health}
      </output>
    </div>
  )
})

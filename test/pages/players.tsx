import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { DeviceConnection } from '../../src/page/app/connection'
import { VideoPreviewLoader } from '../../src/page/live/VideoPreviewLoader'
import { PlayerController } from '../../src/page/player/PlayerController'
import { VideoView } from '../../src/page/player/VideoView'
import { type AppObjects, AppObjectsContext } from '../../src/page/window/AppObjects'

interface Stream {
  url: string
  title: string
}

type Players = Record<'full' | 'preview', PlayerController>

/**
 * A full picture and a preview at once, each from a player of its own; the test drives `players`. `showOnTv` plays a
 * stream in the preview of the TV.
 */
export const TwoPlayers = observer(() => {
  const [players, setPlayers] = useState<Players>()
  const [tv, showOnTv] = useState<Stream>()
  const [app, setApp] = useState<AppObjects>()
  useEffect(() => {
    const { device } = new DeviceConnection(() => {})
    setApp({ device } as AppObjects)
    const create = () => PlayerController.create(device.player)
    void Promise.all([create(), create()]).then(([full, preview]) => {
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
          <AppObjectsContext value={app}>
            <VideoPreviewLoader {...tv} />
          </AppObjectsContext>
        </div>
      )}
      <output data-focus="state" style={{ position: 'absolute', top: 0, left: 0, background: '#000' }}>
        {players.full.state.health} {players.preview.state.health}
      </output>
    </div>
  )
})

import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { DeviceConnection } from '../../src/page/app/connection'
import { PlayerController } from '../../src/page/player/PlayerController'
import { VideoView } from '../../src/page/player/VideoView'

type Players = Record<'full' | 'preview', PlayerController>

/** A full picture and a preview at once, each from a player of its own; the test drives `players`. */
export const TwoPlayers = observer(() => {
  const [players, setPlayers] = useState<Players>()
  useEffect(() => {
    const { device } = new DeviceConnection(() => {})
    const create = () => PlayerController.create(device.player)
    void Promise.all([create(), create()]).then(([full, preview]) => {
      Object.assign(window, { players: { full, preview } })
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
      <output data-focus="state" style={{ position: 'absolute', top: 0, left: 0, background: '#000' }}>
        {players.full.state.health} {players.preview.state.health}
      </output>
    </div>
  )
})

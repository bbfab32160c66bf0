import { useState } from 'react'
import { TvCompactActionTile, TvDetailsButton, TvNavChip, TvSegmentSwitch } from '../../ui/buttons'
import { FocusNodePool } from '../../ui/focus'
import { KeyHintBar } from '../../ui/frame'
import { VersionStrip } from '../../ui/posters/VersionStrip'
import styles from '../gallery.module.css'
import { Show } from '../Show'
import { version } from '../samples'

const nothing = () => {}
const versions = [
  version(1, '4K', 'es', 'Estrenos'),
  version(2, 'FHD', 'en', 'Movies'),
  version(3, null, null, 'Drama'),
]

/** What only the remote steers. */
export const Remote = () => {
  const [nodes] = useState(() => new FocusNodePool('remote'))
  const [segment, setSegment] = useState(0)
  const [shown, show] = useState(versions[0]!)
  const [section, setSection] = useState(0)
  const leave = { onLeaveUp: nothing, onLeaveDown: () => nodes.nodeAt(4).focus(), onLeaveLeft: nothing }
  return (
    <div className={styles.column}>
      <div className={styles.row}>
        {(['allGroups', 'favouriteGroups', 'starred', 'recents'] as const).map((icon, i) => (
          <TvNavChip
            key={icon}
            label={['ALL', 'GRUPOS', 'FAVORITOS', ''][i]!}
            name={icon}
            icon={icon}
            selected={i === section}
            showIcon
            showDot={i === 1}
            onPressed={() => setSection(i)}
          />
        ))}
        <TvSegmentSwitch
          segments={[
            { label: 'Películas', icon: 'movie' },
            { label: 'Series', icon: 'series' },
          ]}
          selectedIndex={segment}
          segmentNodes={[nodes.nodeAt(0), nodes.nodeAt(1)]}
          onSelect={setSegment}
          {...leave}
        />
      </div>
      <div className={styles.row}>
        <TvDetailsButton
          node={nodes.nodeAt(2)}
          icon="play"
          label="Ver ahora"
          variant="primary"
          onPressed={nothing}
        />
        <TvDetailsButton node={nodes.nodeAt(3)} icon="trailer" label="Tráiler" onPressed={nothing} />
        <TvDetailsButton node={nodes.nodeAt(4)} icon="favourite" label="FAV" active onPressed={nothing} />
        <Show state="focus">
          <TvDetailsButton node={nodes.nodeAt(5)} icon="trailer" label="Tráiler" onPressed={nothing} />
        </Show>
        <TvDetailsButton
          node={nodes.nodeAt(6)}
          icon="download"
          label="Descargar"
          enabled={false}
          onPressed={nothing}
        />
      </div>
      <div className={styles.states}>
        <TvCompactActionTile
          node={nodes.nodeAt(7)}
          icon="info"
          label="Más detalles"
          shortText="Detalles"
          onPressed={nothing}
          onLeft={nothing}
        />
        <Show state="focus">
          <TvCompactActionTile
            node={nodes.nodeAt(8)}
            icon="fullscreen"
            label="Pantalla completa"
            shortText="Ver"
            onPressed={nothing}
            onLeft={nothing}
          />
        </Show>
        <TvCompactActionTile
          node={nodes.nodeAt(9)}
          icon="favourite"
          label="Favorito"
          shortText="FAV"
          active
          onPressed={nothing}
          onLeft={nothing}
        />
      </div>
      <VersionStrip
        versions={versions}
        current={shown}
        nodeFor={index => nodes.nodeAt(10 + index)}
        onSelect={show}
        onUp={() => nodes.nodeAt(7).focus()}
        onDown={nothing}
      />
      <KeyHintBar
        hints={[
          { label: 'Navegar', keyLabel: '↑↓←→' },
          { label: 'Preview', keyLabel: 'OK' },
          { label: 'Grupos', keyLabel: '←' },
          { label: '☆ Favorito', keyLabel: 'Mant.OK' },
        ]}
      />
      <KeyHintBar />
    </div>
  )
}

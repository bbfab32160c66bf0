/*
 * Shows the remote-controlled buttons, chips, version strip and key hints, partly as working
 * controls and partly as frozen states. The chips, the segment switch and the version strip keep
 * their choice in local state, so selecting in them has a visible effect. Focus moves between the
 * groups through one pool of nodes, in which each group owns a fixed range of indices; the
 * callbacks for leaving a group name their target by index.
 */
import { type ComponentProps, useState } from 'react'
import { TvCompactActionTile, TvNavChip, TvSegmentSwitch } from '../../ui/buttons'
import { FocusNodePool } from '../../ui/focus'
import { KeyHintBar } from '../../ui/frame'
import { VersionStrip } from '../../ui/posters/VersionStrip'
import styles from '../gallery.module.css'
import { Show } from '../Show'
import { version } from '../samples'

/**
 * For callbacks that lead nowhere, such as going up from the first row or down from the last
 * group.
 */
const nothing = () => {}
/**
 * The third version has null in two places, so the strip is also seen with details missing.
 */
const versions = [
  version(1, '4K', 'es', 'Estrenos'),
  version(2, 'FHD', 'en', 'Movies'),
  version(3, null, null, 'Drama'),
]

/** Action tiles beside a preview: with a caption for channels and films, only with an icon for series. */
const smallTiles: Pick<
  ComponentProps<typeof TvCompactActionTile>,
  'icon' | 'label' | 'shortText' | 'active' | 'height'
>[] = [
  { icon: 'fullscreen', label: 'Pantalla completa', shortText: 'Ver' },
  { icon: 'favorite', label: 'Favorito', shortText: 'FAV', active: true },
  { icon: 'info', label: 'Más detalles', height: 30 },
]

/** Controls of the TV layout, and the tabs of the phone and tablet screens (`TvNavChip`). */
export const Remote = () => {
  // Indices 0 and 1 belong to the segment switch, 4 to 9 to the action tiles and 10 to 12 to the
  // versions. A tile's index is 4 + 2 * row + place, so the last tile in focus gets 4 + 2 * 2 + 1
  // = 9. A fourth entry in `smallTiles` would take 10 and 11 and collide with the versions, whose
  // start would have to move.
  const [nodes] = useState(() => new FocusNodePool('remote'))
  // Index of the chosen segment: 0 for films, 1 for series.
  const [segment, setSegment] = useState(0)
  // Holds the version object itself, not its index. The `!` is sound because `versions` is a
  // constant list of three.
  const [shown, show] = useState(versions[0]!)
  // Index into the list of icons below. The labels are a parallel array, so both must keep the
  // same order and length; the last label is empty on purpose of showing a chip with only its icon
  // and name.
  const [section, setSection] = useState(0)
  // Down from the switch lands on node 4, the first action tile, which is also where Up from the
  // version strip leads.
  const leave = { onLeaveUp: nothing, onLeaveDown: () => nodes.nodeAt(4).focus(), onLeaveLeft: nothing }
  return (
    <div className={styles.column}>
      <div className={styles.row}>
        {(['allGroups', 'favoriteGroups', 'starred', 'recents'] as const).map((icon, i) => (
          <TvNavChip
            key={icon}
            label={['ALL', 'GRUPOS', 'FAVORITOS', ''][i]!}
            name={icon}
            icon={icon}
            selected={i === section}
            showDot={i === 1}
            onSelect={() => setSection(i)}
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
        <Show state="focus">
          <TvNavChip label="ALL" icon="allGroups" selected onSelect={nothing} />
        </Show>
        <Show state="focus">
          <TvNavChip label="GRUPOS" icon="favoriteGroups" selected={false} onSelect={nothing} />
        </Show>
        <Show state="press">
          <TvNavChip label="GRUPOS" icon="favoriteGroups" selected={false} onSelect={nothing} />
        </Show>
      </div>
      <div className={styles.states}>
        {smallTiles.map((tile, row) =>
          (['plain', 'focus'] as const).map((state, place) => (
            <Show key={tile.label + state} state={state} className={tile.shortText ? '' : styles.iconTile}>
              <TvCompactActionTile
                {...tile}
                node={nodes.nodeAt(4 + 2 * row + place)}
                onSelect={nothing}
                onLeft={nothing}
              />
            </Show>
          )),
        )}
      </div>
      <VersionStrip
        versions={versions}
        current={shown}
        nodeFor={index => nodes.nodeAt(10 + index)}
        onSelect={show}
        onUp={() => nodes.nodeAt(4).focus()}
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

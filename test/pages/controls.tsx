/*
 * Renders one of each small TV control on a single page, so that a test can focus it, press keys
 * and read from the log what happened. Actions are logged through handlers made by `told`, a
 * control's own key handler logs through `passed`, and key presses that reach the enclosing scope
 * are logged by `left`. The only state that changes is the selected segment; the focus nodes are
 * created once and live as long as the page.
 */
import { useState } from 'react'
import { WhereToWatchProviderTile } from '../../src/page/discovery/whereToWatch/WhereToWatchCards'
import {
  TvCompactActionTile,
  TvDetailsButton,
  TvNavChip,
  TvSegmentSwitch,
  TvVersionTile,
} from '../../src/page/ui/buttons'
import { GroupFilterToggleButton, TvDialogButton, TvSheetOptionRow } from '../../src/page/ui/dialogs'
import { FocusNode, FocusNodePool, FocusScope, type KeyPress } from '../../src/page/ui/focus'
import { log } from './log'

/**
 * Quality and resolution are null, so the tile has only a language and a category to work with.
 */
const version = { qualityTag: null, resolution: null, languageTag: 'es', categoryName: 'Cine' }

/** The small controls of the TV screens. Each logs what it does and which keys it passes on. */
export function Controls() {
  // Kept in state for its lifetime only: selecting a segment renders the page again, and a pool
  // made in the function body would then be replaced by one with new nodes.
  const [nodes] = useState(() => new FocusNodePool('control'))
  const [segments] = useState<[FocusNode, FocusNode]>(() => [new FocusNode('films'), new FocusNode('series')])
  const [selected, select] = useState(0)
  // Returns a handler instead of logging at once, so `told('play')` writes nothing until the
  // control calls it.
  const told = (name: string) => () => log(name)
  // Releases aren't logged, so the press and release of a key leave one entry here, not two.
  const left = ({ key, phase }: KeyPress) => {
    if (phase !== 'up') log(`left to others: ${key} ${phase}`)
    return true
  }
  // The prefix differs from that of `left`, so the log tells whether a control's own handler or
  // the scope received the key.
  const passed = ({ key, phase }: KeyPress) => {
    if (phase !== 'up') log(`own: ${key} ${phase}`)
    return true
  }
  // The index is the number given to `nodeAt` below, from 0 for the play button to 7 for the
  // filter button. The sheet row, the switch and the provider tile take no node from this pool.
  Object.assign(window, { focusControl: (index: number) => nodes.nodeAt(index).focus() })
  return (
    <FocusScope label="controls" onKey={left} style={{ display: 'grid', gap: 8, padding: 20, width: 300 }}>
      <TvDetailsButton node={nodes.nodeAt(0)} label="Ver ahora" onSelect={told('play')} />
      <TvDetailsButton node={nodes.nodeAt(1)} label="Apagado" enabled={false} onSelect={told('off')} />
      <TvCompactActionTile
        node={nodes.nodeAt(2)}
        icon="favorite"
        label="Favorito"
        shortText="FAV"
        onSelect={told('favorite')}
        onLeft={told('tile left')}
      />
      <TvVersionTile
        node={nodes.nodeAt(3)}
        item={version}
        selected
        onSelect={told('version')}
        onUp={told('version up')}
        onDown={told('version down')}
      />
      <TvNavChip node={nodes.nodeAt(4)} label="ALL" icon="allGroups" selected onSelect={told('chip')} />
      <TvDialogButton node={nodes.nodeAt(5)} label="Guardar" onSelect={told('save')} onKey={passed} />
      <TvDialogButton node={nodes.nodeAt(6)} label="Activar" primary onKey={passed} />
      <GroupFilterToggleButton
        node={nodes.nodeAt(7)}
        label="Incluir"
        color="#81C995"
        selected={false}
        onSelect={told('include')}
        onKey={passed}
      />
      <TvSheetOptionRow icon="play" label="Ver" onSelect={told('watch')} />
      <TvSegmentSwitch
        segments={[
          { label: 'Películas', icon: 'movie' },
          { label: 'Series', icon: 'series' },
        ]}
        segmentNodes={segments}
        selectedIndex={selected}
        onSelect={index => {
          // The switch shows what `selectedIndex` says, so the state has to follow. Choosing the
          // second segment logs `segment 1` and renders again with index 1.
          log(`segment ${index}`)
          select(index)
        }}
        onLeaveUp={told('switch up')}
        onLeaveDown={told('switch down')}
        onLeaveLeft={told('switch left')}
      />
      <div style={{ width: 84 }}>
        <WhereToWatchProviderTile
          provider={{ providerName: 'Faro+', logoUrl: '', offers: ['subscription', 'rent', 'buy', 'ads'] }}
          highlighted={false}
          hasLink
          onSelect={told('service')}
        />
      </div>
    </FocusScope>
  )
}

import type { FocusNode } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { ControlTarget } from './ControlTarget'
import styles from './controls.module.css'

interface Props {
  playing: boolean
  onToggle: () => void
  diameter: number
  iconSize: number
  node: FocusNode
  onFocusChange: (focused: boolean) => void
}

export const PlayPauseButton = ({ playing, onToggle, diameter, iconSize, node, onFocusChange }: Props) => (
  <ControlTarget
    name="play_pause"
    label={playing ? 'Pausa' : 'Reproducir'}
    radius={diameter / 2}
    onSelect={onToggle}
    node={node}
    onFocusChange={onFocusChange}
  >
    <div className={styles.playPause} style={{ width: diameter, height: diameter }}>
      <Icon name={playing ? 'pause' : 'play'} size={iconSize} />
    </div>
  </ControlTarget>
)

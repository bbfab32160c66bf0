import { Icon } from '../../ui/icons/Icon'
import { ControlTarget } from './ControlButton'
import styles from './controls.module.css'

interface Props {
  playing: boolean
  onToggle: () => void
  diameter: number
  iconSize: number
}

export const PlayPauseButton = ({ playing, onToggle, diameter, iconSize }: Props) => (
  <ControlTarget label={playing ? 'Pausa' : 'Reproducir'} onSelect={onToggle}>
    <div className={styles.playPause} style={{ width: diameter, height: diameter }}>
      <Icon name={playing ? 'pause' : 'play'} size={iconSize} />
    </div>
  </ControlTarget>
)

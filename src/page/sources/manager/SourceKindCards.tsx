import { TvFocusHighlight } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { ManagerNodes } from './ManagerNodes'
import styles from './SourceKindCards.module.css'
import { sourceIcon } from './sourceIcon'

const kinds = [
  { place: 'm3u', isM3u: true, title: 'M3U', text: 'URL directa · lo más sencillo' },
  { place: 'xtream', isM3u: false, title: 'Xtream', text: 'Server + usuario + contraseña' },
] as const

interface Props {
  isM3u: boolean
  onChoose: (isM3u: boolean) => void
  nodes: ManagerNodes
  disabled: boolean
}

/** Lets the user choose the kind of list on TVs: an M3U address or an Xtream account. */
export const SourceKindCards = ({ isM3u: current, onChoose, nodes, disabled }: Props) => (
  <div className={styles.cards} role="radiogroup">
    {kinds.map(({ place, isM3u, title, text }) => (
      <TvFocusHighlight
        key={place}
        className={styles.place}
        borderRadius={14}
        intensity="soft"
        node={nodes.places[place]}
        onSelect={() => onChoose(isM3u)}
        disabled={disabled}
      >
        <div className={styles.card} role="radio" aria-checked={isM3u === current}>
          <Icon name={sourceIcon(isM3u)} size={20} />
          <div>
            <b>{title}</b>
            <small>{text}</small>
          </div>
        </div>
      </TvFocusHighlight>
    ))}
  </div>
)

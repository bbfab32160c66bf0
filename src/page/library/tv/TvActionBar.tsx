import { observer } from 'mobx-react-lite'
import { type ComponentProps, useState } from 'react'
import type { StreamItem } from '../../../core/catalog'
import { TvCompactActionTile } from '../../ui/buttons'
import { FocusNode } from '../../ui/focus'
import { useCatalog } from '../../window/AppObjects'
import styles from './TvActionBar.module.css'

type Tile = ComponentProps<typeof TvCompactActionTile>

interface Props {
  item: StreamItem
  /** The item's own actions, before the favourite button. */
  actions: readonly Pick<Tile, 'node' | 'icon' | 'label' | 'shortText' | 'onSelect'>[]
  /** Prefix of the favourite button's focus label. */
  label: string
  /** Makes the buttons 30 × 30 px, with room only for an icon. `actions` must then have no `shortText`. */
  small?: boolean
  onUp?: (() => void) | undefined
  onDown?: (() => void) | undefined
}

/** Row of small action buttons in the panel next to the grid. The panel handles Left on the first one. */
export const TvActionBar = observer(({ item, actions, label, small, onUp, onDown }: Props) => {
  const { favorites } = useCatalog()
  const [heart] = useState(() => new FocusNode(`${label}_fav`))
  const isFavorite = favorites.isFavorite(item)
  const tiles: Omit<Tile, 'height'>[] = [
    ...actions,
    {
      node: heart,
      icon: isFavorite ? 'favorite' : 'notFavorite',
      label: isFavorite ? 'Quitar favorito' : 'Favorito',
      shortText: small ? '' : 'FAV',
      active: isFavorite,
      onSelect: () => void favorites.toggleFavorite(item),
    },
  ]
  return (
    <div className={small ? styles.small : styles.bar}>
      {tiles.map((tile, index) => (
        <TvCompactActionTile
          key={tile.node.label}
          {...tile}
          height={small ? 30 : 34}
          onLeft={index > 0 ? () => tiles[index - 1]!.node.focus() : undefined}
          onRight={() => tiles[index + 1]?.node.focus()}
          onUp={onUp}
          onDown={onDown}
        />
      ))}
    </div>
  )
})

import { observer } from 'mobx-react-lite'
import type { StreamItem } from '../../core/catalogue'
import { columnsOfWidth } from '../library/CatalogueItems'
import { CatalogueScreen, useCatalogueScreen } from '../library/CatalogueScreen'
import { Artwork } from '../ui/artwork/Artwork'
import { type FocusNode, FocusTarget } from '../ui/focus'
import { StateMessage } from '../ui/states/StateMessage'
import styles from './LiveTvScreen.module.css'

const gridShape = (width: number) => ({
  columns: columnsOfWidth(width - 20, 112),
  aspectRatio: 0.95,
  padding: 10,
})

/** The channels on phones and tablets. */
export const LiveTvScreen = observer(() => {
  const screen = useCatalogueScreen('live')
  return (
    <CatalogueScreen
      screen={screen}
      tile={channelTile}
      row={channelTile}
      rowHeight={62}
      gridShape={gridShape}
      emptyState={<StateMessage icon="live" title="No hay canales en esta sección" />}
      besideList={() => null}
      chosenPanelPlace={{ edge: 'top', size: 220 }}
    />
  )
})

const channelTile = (channel: StreamItem, _index: number, node: FocusNode) => (
  <FocusTarget node={node} className={styles.tile}>
    <div className={styles.logo}>
      <Artwork src={channel.logo ?? undefined} fit="contain" widest={400} />
    </div>
    <span className={styles.name}>{channel.name}</span>
  </FocusTarget>
)

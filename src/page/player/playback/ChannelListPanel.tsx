import { useEffect, useState } from 'react'
import { type StreamItem, streamItemKey } from '../../../core/catalog'
import { shownName } from '../../../core/titles/shownTitle'
import { Artwork } from '../../ui/artwork/Artwork'
import { type FocusNode, FocusNodePool, focusAfterFrame, TvFocusHighlight } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { VirtualList } from '../../ui/lists'
import styles from './ChannelListPanel.module.css'

interface Props {
  channels: readonly StreamItem[]
  onNearEnd?: () => void
  /** True if scrolling loads more channels. */
  hasMore: boolean
  currentChannel: StreamItem | undefined
  onSelectChannel: (channel: StreamItem) => void
  listLabel: string
}

const rowHeight = 66
/** Number of channels visible above the current one. */
const rowsAbove = 2

/** Lists the channels to zap through, over the left of the picture. Opens with the focus on the current channel. */
export const ChannelListPanel = ({
  channels,
  onNearEnd,
  hasMore,
  currentChannel,
  onSelectChannel,
  listLabel,
}: Props) => {
  const [nodes] = useState(() => new FocusNodePool('player_channel'))
  const currentKey = currentChannel && streamItemKey(currentChannel)
  const [current] = useState(() => channels.findIndex(channel => streamItemKey(channel) === currentKey))
  // Opens at the current channel: on phones and tablets, focusing it doesn't scroll there after a tap or a click.
  const [place] = useState(() => ({ firstInSight: Math.max(0, current - rowsAbove) }))
  useEffect(() => focusAfterFrame(nodes.nodeAt(Math.max(0, current))), [nodes, current])
  return (
    <div className={styles.panel}>
      <header className={styles.header}>
        <h2 className={styles.label}>{listLabel.toUpperCase()}</h2>
        <p className={styles.count}>{`${channels.length}${hasMore ? '+' : ''} CANALES DISPONIBLES`}</p>
      </header>
      <VirtualList
        items={channels}
        onNearEnd={onNearEnd}
        itemSize={rowHeight}
        gap={0}
        padding={10}
        nodes={nodes}
        place={place}
        className={styles.rows}
      >
        {(channel, _index, node) => (
          <ChannelListRow
            channel={channel}
            node={node}
            isCurrent={streamItemKey(channel) === currentKey}
            onSelect={() => onSelectChannel(channel)}
          />
        )}
      </VirtualList>
    </div>
  )
}

interface RowProps {
  channel: StreamItem
  node: FocusNode
  isCurrent: boolean
  onSelect: () => void
}

const ChannelListRow = ({ channel, node, isCurrent, onSelect }: RowProps) => (
  <TvFocusHighlight
    node={node}
    borderRadius={15}
    ensureVisibleOnFocus
    onSelect={onSelect}
    className={styles.place}
  >
    <div className={styles.row} data-current={isCurrent || undefined}>
      <div className={styles.logo}>
        <Artwork
          src={channel.logo ?? undefined}
          fit="contain"
          widest={200}
          fallback={<Icon name="group" size={18} color="rgb(255 255 255 / 24%)" />}
        />
      </div>
      <span className={styles.name}>{shownName(channel)}</span>
    </div>
  </TvFocusHighlight>
)

import type { TrackOption } from '../../../../core/player/playback'
import { trackLabel } from '../TrackChoice'
import { PanelRows } from './PanelRows'

interface Props {
  tracks: readonly TrackOption[]
  /** The first row chooses none. */
  hasOff?: boolean
  onSelect: (id: string | undefined) => void
}

export const TvTrackPanel = ({ tracks, hasOff = false, onSelect }: Props) => {
  const off = {
    icon: 'close',
    label: 'Desactivar',
    selected: !tracks.some(({ selected }) => selected),
    onSelect: () => onSelect(undefined),
  } as const
  const choices = tracks.map(track => ({
    icon: track.selected ? ('successOutline' as const) : ('audio' as const),
    label: trackLabel(track),
    selected: track.selected,
    onSelect: () => onSelect(track.id),
  }))
  return <PanelRows choices={hasOff ? [off, ...choices] : choices} prefix="track" first={0} />
}

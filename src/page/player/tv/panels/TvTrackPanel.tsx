/*
 * Lists audio or subtitle tracks as rows and reports the chosen id, or undefined when subtitles
 * are turned off.
 */
import type { TrackOption } from '../../../../core/player/playback'
import { trackLabel } from '../TrackChoice'
import { PanelRows } from './PanelRows'

interface Props {
  tracks: readonly TrackOption[]
  /** For subtitles, the first row turns them off. */
  kind: 'audio' | 'subtitles'
  onSelect: (id: string | undefined) => void
}

export const TvTrackPanel = ({ tracks, kind, onSelect }: Props) => {
  // Counts as selected when no track is. It is built for audio too, but only listed for subtitles.
  const off = {
    icon: 'close',
    label: 'Desactivar',
    selected: !tracks.some(({ selected }) => selected),
    onSelect: () => onSelect(undefined),
  } as const
  const choices = tracks.map(track => ({
    icon: track.selected ? ('successOutline' as const) : kind,
    label: trackLabel(track),
    selected: track.selected,
    onSelect: () => onSelect(track.id),
  }))
  // The focus starts on the top row, even if a later track is selected.
  return <PanelRows choices={kind === 'subtitles' ? [off, ...choices] : choices} prefix="track" first={0} />
}

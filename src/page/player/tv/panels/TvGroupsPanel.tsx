/*
 * Turns group names into rows for `PanelRows` and reports the chosen name through `onSelect`; with
 * no groups it shows a hint instead.
 */
import { PanelRows } from './PanelRows'
import styles from './panels.module.css'

interface Props {
  groups: readonly string[]
  currentGroup: string | undefined
  onSelect: (group: string) => void
}

/** Choosing a group closes the player and opens the channels of that group. */
export const TvGroupsPanel = ({ groups, currentGroup, onSelect }: Props) => {
  if (!groups.length)
    return (
      <p className={styles.empty}>
        No tienes grupos favoritos.
        <br />
        Márcalos con ★ en la lista de canales.
      </p>
    )
  const choices = groups.map(group => ({
    icon: 'folder' as const,
    label: group,
    selected: group === currentGroup,
    onSelect: () => onSelect(group),
  }))
  const current = choices.findIndex(({ selected }) => selected)
  // `findIndex` gives -1 if no group is the current one, and the focus then starts on row 0.
  return <PanelRows choices={choices} prefix="grp" first={Math.max(0, current)} />
}

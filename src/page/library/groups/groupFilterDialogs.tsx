/*
 * Opens the two group filter dialogs and hands their results back as promises. The dialog for a
 * single group can also lead to the manager, whose result then becomes its own.
 */
import type { GroupPatterns } from '../../../core/groups/prefixFilter'
import { openDialog } from '../../ui/routes'
import { GroupFilterFromGroupDialog } from './GroupFilterFromGroupDialog'
import { GroupFilterManagerDialog } from './GroupFilterManagerDialog'
import type { GroupFilterDialogs } from './GroupFilterState'

const showGroupFilterManagerDialog: GroupFilterDialogs['showGroupFilterManagerDialog'] = (
  groupNames,
  patterns,
) =>
  openDialog<GroupPatterns>(
    close => <GroupFilterManagerDialog groupNames={groupNames} patterns={patterns} onClose={close} />,
    { label: 'Gestionar filtros' },
  )

/**
 * With `onManageAll`, this dialog closes only after the manager has, so the caller still waits for
 * one promise. The manager starts from the `patterns` passed in here, and cancelling it closes
 * both dialogs with undefined.
 */
const showGroupFilterFromGroupDialog: GroupFilterDialogs['showGroupFilterFromGroupDialog'] = (
  groupNames,
  patterns,
  groupName,
) =>
  openDialog<GroupPatterns>(
    close => (
      <GroupFilterFromGroupDialog
        groupName={groupName}
        groupNames={groupNames}
        patterns={patterns}
        onManageAll={async () => close(await showGroupFilterManagerDialog(groupNames, patterns))}
        onClose={close}
      />
    ),
    { label: 'Filtro detectado' },
  )

/** The dialogs that `GroupFilterState` opens. */
export const groupFilterDialogs: GroupFilterDialogs = {
  showGroupFilterManagerDialog,
  showGroupFilterFromGroupDialog,
}

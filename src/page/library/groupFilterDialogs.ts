/*
 * Both dialogs answer undefined at once, which counts as cancelling.
 */
import type { GroupFilterDialogs } from './GroupFilterState'

export const groupFilterDialogs: GroupFilterDialogs = {
  showGroupFilterManagerDialog: async () => undefined,
  showGroupFilterFromGroupDialog: async () => undefined,
}

export { AppDialog, type AppDialogAction } from './AppDialog'
export { showConfirmDialog } from './showConfirmDialog'

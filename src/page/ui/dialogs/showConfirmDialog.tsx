import { openDialog } from '../routes'
import { AppDialog } from './AppDialog'

interface Question {
  title: string
  message: string
  confirm: string
  cancel: string
  /** Makes the confirm button red, for actions that can't be undone. */
  destructive?: boolean
  compact?: boolean
}

/** Asks for confirmation: true, false, or undefined if the question was dismissed. */
export const showConfirmDialog = ({ confirm, cancel, destructive = false, ...dialog }: Question) =>
  openDialog<boolean>(
    close => (
      <AppDialog
        {...dialog}
        actions={[
          { label: cancel, onSelect: () => close(false) },
          {
            label: confirm,
            onSelect: () => close(true),
            autofocus: true,
            destructive,
            primary: !destructive,
          },
        ]}
      />
    ),
    { label: dialog.title },
  )

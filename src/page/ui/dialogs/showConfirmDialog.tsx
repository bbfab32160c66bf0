import { openDialog } from '../routes'
import { AppDialog } from './AppDialog'

interface Question {
  title: string
  message: string
  confirm: string
  cancel: string
  /** What it confirms can't be undone: the button is red. */
  destructive?: boolean
  compact?: boolean
}

/** Asks before something is done: true, false, or undefined when the question was dismissed. */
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

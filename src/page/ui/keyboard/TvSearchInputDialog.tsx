import { type Close, openDialog } from '../routes'
import { TvSearchInput } from './TvSearchInput'
import styles from './TvSearchInputDialog.module.css'

interface Options {
  /** Opens with the keyboard instead of the microphone if the search field is empty. */
  openWithKeyboard?: boolean
  /** Text typed before the dialog opened. The dialog starts with it instead of the current search. */
  typed?: string | undefined
}

/** Asks for a search text on the TV. Returns '' to remove the current search, or undefined if the dialog was closed. */
export const showTvSearchInputDialog = (
  initialText: string,
  title: string,
  { openWithKeyboard = false, typed }: Options = {},
): Promise<string | undefined> =>
  openDialog<string>(
    close => (
      <TvSearchInputDialog
        title={title}
        initialText={initialText}
        openWithKeyboard={openWithKeyboard}
        typed={typed}
        close={close}
      />
    ),
    { label: title },
  )

interface Props {
  title: string
  initialText: string
  openWithKeyboard: boolean
  typed: string | undefined
  close: Close<string>
}

const TvSearchInputDialog = ({ title, initialText, openWithKeyboard, typed, close }: Props) => (
  <div className={styles.dialog}>
    <h2 className={styles.title}>{title}</h2>
    <TvSearchInput
      initialText={typed ?? (initialText.trim() && initialText)}
      openWithKeyboard={openWithKeyboard}
      onSubmit={close}
      onClearFilter={initialText.trim() ? () => close('') : undefined}
    />
  </div>
)

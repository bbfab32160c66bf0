import { type Close, openDialog } from '../routes'
import { TvSearchInput } from './TvSearchInput'
import styles from './TvSearchInputDialog.module.css'

interface Options {
  /** With an empty text the keyboard is there at once; otherwise the microphone opens. */
  openWithKeyboard?: boolean
  /** Was written before the dialog was there, and takes the place of the present search. */
  typed?: string | undefined
}

/**
 * Asks for a search text on the TV: the text; '' when the present search is to be taken away; undefined when the dialog
 * was left.
 */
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

import { observer } from 'mobx-react-lite'
import { Icon } from '../icons/Icon'
import type { IconName } from '../icons/icons'
import { backspaceKey, clearKey, type KeyboardCursor, spaceKey } from './KeyboardCursor'
import styles from './TvKeyboard.module.css'

const icons: Record<string, IconName> = { [backspaceKey]: 'backspace', [spaceKey]: 'space', '✕': 'close' }

interface Props {
  cursor: KeyboardCursor
  /** Highlights the key under the cursor. True while the remote controls the keyboard. */
  focused: boolean
  /** The main action, drawn in the accent colour. */
  submitKey: string
  /** Called on a tap, after the cursor has moved to the key. */
  onSelect: (key: string) => void
  /** Sets `--actions`, the column widths of the last row, and optionally `--action-height`. */
  className: string
}

/** The keys of an on-screen keyboard. They never have the focus themselves; the screen moves the cursor. */
export const TvKeyboard = observer(({ cursor, focused, submitKey, onSelect, className }: Props) => (
  <div className={`${styles.keyboard} ${className}`}>
    {cursor.rows.map((keys, row) => (
      <div key={row} className={row === cursor.rows.length - 1 ? styles.actions : styles.row}>
        {keys.map((key, column) => {
          const Key = row === cursor.rows.length - 1 ? ActionKey : TvKeyCap
          return (
            <Key
              key={key}
              label={key}
              primary={key === submitKey}
              focused={focused && cursor.row === row && cursor.column === column}
              onSelect={() => {
                cursor.place(row, column)
                onSelect(key)
              }}
            />
          )
        })}
      </div>
    ))}
  </div>
))

interface KeyProps {
  label: string
  focused: boolean
  primary?: boolean
  onSelect: () => void
}

const TvKeyCap = ({ label, focused, onSelect }: KeyProps) => (
  <div
    className={styles.key}
    data-focused={focused || undefined}
    data-wide={label === spaceKey || label.length > 2 || undefined}
    onClick={onSelect}
  >
    <KeyFace label={label} />
  </div>
)

const ActionKey = ({ label, focused, primary, onSelect }: KeyProps) => (
  <div
    className={`${styles.key} ${styles.action} ${primary ? styles.primary : ''} ${label === clearKey ? styles.clear : ''}`}
    data-focused={focused || undefined}
    onClick={onSelect}
  >
    <KeyFace label={label} />
  </div>
)

const KeyFace = ({ label }: { label: string }) =>
  icons[label] ? <Icon name={icons[label]} size={16} /> : label

import type { ReactNode } from 'react'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { openSheet } from '../ui/routes'
import styles from './openChoiceSheet.module.css'

export interface Choice<Value> {
  value: Value
  name: string
  /** Shown before the name, such as an icon or a flag. */
  sign: ReactNode
  isCurrent?: boolean
  disabled?: boolean
  /** Shown in red, because the action can't be undone. */
  destructive?: boolean
}

/** Lets the user choose from a sheet. Returns undefined if it is dismissed. */
export const openChoiceSheet = <Value,>(
  title: string,
  choices: readonly Choice<Value>[],
): Promise<Value | undefined> => {
  const first = choices.find(({ isCurrent }) => isCurrent) ?? choices.find(({ disabled }) => !disabled)
  return openSheet<Value>(
    close => (
      <div className={styles.sheet}>
        <div className={styles.handle} />
        <h2 className={styles.title}>{title}</h2>
        <div className={styles.rows}>
          {choices.map(({ value, name, sign, isCurrent, disabled, destructive }, index) => (
            <FocusTarget
              key={index}
              className={styles.row}
              label={`choice_${index}`}
              autofocus={choices[index] === first}
              disabled={disabled}
              aria-current={isCurrent}
              data-destructive={destructive || undefined}
              onSelect={() => close(value)}
            >
              <span className={styles.sign}>{sign}</span>
              <span className={styles.name}>{name}</span>
              {isCurrent && <Icon name="done" size={20} color="var(--accent)" />}
            </FocusTarget>
          ))}
        </div>
      </div>
    ),
    { radius: 16, label: title },
  )
}

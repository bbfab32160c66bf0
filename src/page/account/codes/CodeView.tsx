import type { CSSProperties } from 'react'
import styles from './codes.module.css'

interface Props {
  /** Empty until there is a code. Its space is reserved from the start. */
  code: string
  secondsLeft: number
  /** Shown before the remaining time. */
  caption: string
  /** How long the code is valid in total. If given, a bar shows how much of that is left. */
  lifeSeconds?: number
}

/** A code for another device, and how long it remains valid. */
export const CodeView = ({ code, secondsLeft, caption, lifeSeconds }: Props) => (
  <div
    className={styles.view}
    data-empty={!code || undefined}
    data-urgency={urgencyOf(secondsLeft, lifeSeconds)}
  >
    <output className={styles.code} aria-label={[...code].join(' ')}>
      {code.length === 6 ? (
        <>
          {code.slice(0, 3)}
          <i>·</i>
          {code.slice(3)}
        </>
      ) : (
        code || ' '
      )}
    </output>
    {lifeSeconds && (
      <div className={styles.bar} style={{ '--left': secondsLeft / lifeSeconds } as CSSProperties} />
    )}
    <p className={styles.left}>
      {caption} {timeText(secondsLeft)}
    </p>
  </div>
)

/**
 * Returns 'soon' in the last minute. If a bar is shown, returns 'soon' in the last three minutes, and 'last' in the
 * final one.
 */
function urgencyOf(secondsLeft: number, lifeSeconds?: number) {
  if (secondsLeft > (lifeSeconds ? 179 : 59)) return undefined
  return lifeSeconds && secondsLeft < 60 ? 'last' : 'soon'
}

const timeText = (seconds: number) =>
  [seconds / 60, seconds % 60].map(part => String(Math.floor(part)).padStart(2, '0')).join(':')

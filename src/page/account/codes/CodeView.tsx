import type { CSSProperties } from 'react'
import styles from './codes.module.css'

interface Props {
  /** Empty while there is none yet: its place stays. */
  code: string
  secondsLeft: number
  /** Before the time that is left. */
  caption: string
  /** With the whole life of the code a bar shows how much of it is left. */
  lifeSeconds?: number
}

/** A code for another device, and for how long it counts. */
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

/** The last minute warns; with a bar the last three do, and the last one once more. */
function urgencyOf(secondsLeft: number, lifeSeconds?: number) {
  if (secondsLeft > (lifeSeconds ? 179 : 59)) return undefined
  return lifeSeconds && secondsLeft < 60 ? 'last' : 'soon'
}

const timeText = (seconds: number) =>
  [seconds / 60, seconds % 60].map(part => String(Math.floor(part)).padStart(2, '0')).join(':')

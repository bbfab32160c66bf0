import { Icon } from '../icons/Icon'
import styles from './badges.module.css'

export const FavoriteBadge = () => (
  <span className={styles.favorite}>
    <Icon name="favorite" size={11} />
  </span>
)

/** Marks a title that the user has started. */
export const ContinueBadge = () => (
  <span className={styles.continue}>
    <Icon name="play" size={9} />
    Continuar
  </span>
)

/** When a channel was last watched, in local time. */
export const LastWatchedBadge = ({ at }: { at: number }) => (
  <span className={styles.lastWatched}>🕐 {hourAndMinute(new Date(at))}</span>
)

const hourAndMinute = (time: Date) =>
  [time.getHours(), time.getMinutes()].map(part => String(part).padStart(2, '0')).join(':')

export const TimeLeftBadge = ({ text }: { text: string }) => <span className={styles.timeLeft}>{text}</span>

/** Marks a title that is in the user's own lists. */
export const OwnedBadge = () => (
  <span className={styles.owned} title="En tu catálogo">
    ✓
  </span>
)

export const LiveBadge = () => <span className={styles.live}>EN DIRECTO</span>

/** Marks the focused poster on screens that draw their own cursor instead of making each poster a focus target. */
export const FocusDot = () => <i className={styles.focusDot} />

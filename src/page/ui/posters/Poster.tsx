import type { CSSProperties, ReactNode } from 'react'
import { Artwork } from '../artwork/Artwork'
import { FocusTarget, type FocusTargetOptions } from '../focus'
import styles from './Poster.module.css'

export interface PosterProps {
  /** Address of the picture; empty if there is none. */
  picture: string | null | undefined
  fit?: 'cover' | 'contain'
  /** Maximum width to request, in pixels of the picture. */
  widest?: number
  /** Displayed width, if known in advance; see `Artwork`. */
  shownWidth?: number
  /** Replaces a missing picture, for example `MissingPicture` or `MissingLetter`. */
  missing: ReactNode
  caption?: ReactNode
  /** Over the lower edge of the picture, or on a strip below it. */
  captionPlace?: 'over' | 'below'
  topLeft?: ReactNode
  topRight?: ReactNode
  bottomLeft?: ReactNode
  /** Watched part, 0 to 1. Nothing is drawn at 0. */
  progress?: number
  /** Makes the poster a focus target. Without it, the screen draws its own cursor with `focused` and `held`. */
  target?: FocusTargetOptions
  onSelect?: () => void
  onDoubleClick?: () => void
  focused?: boolean
  /** True while OK is held on the focused poster. */
  held?: boolean
  /** True if a panel beside the list shows this title's details. */
  chosen?: boolean
  /** Name for screen readers. Needed if the visible name is outside the poster. */
  name?: string
  /** The skin: a class that sets the custom properties listed in Poster.module.css. */
  className?: string
  style?: CSSProperties
  children?: ReactNode
}

/** A picture with information about its title. Most posters in the player are thin wrappers around this one. */
export const Poster = ({
  picture,
  fit,
  widest,
  shownWidth,
  missing,
  caption,
  captionPlace = 'over',
  topLeft,
  topRight,
  bottomLeft,
  progress = 0,
  target,
  onSelect,
  onDoubleClick,
  focused,
  held,
  chosen,
  name,
  className = '',
  style,
  children,
}: PosterProps) => {
  const frame = {
    className: `${styles.poster} ${className}`,
    style,
    onDoubleClick,
    'aria-label': name,
    'data-focused': focused || undefined,
    'data-pressed': held || undefined,
    'data-chosen': chosen || undefined,
  }
  const content = (
    <>
      <div className={styles.picture}>
        <div className={fit === 'contain' ? styles.logo : styles.whole}>
          <Artwork
            src={picture ?? undefined}
            fit={fit}
            widest={widest}
            shownWidth={shownWidth}
            fallback={missing}
          />
        </div>
        {caption !== undefined && captionPlace === 'over' && <div className={styles.over}>{caption}</div>}
        {topLeft && <div className={styles.topLeft}>{topLeft}</div>}
        {topRight && <div className={styles.topRight}>{topRight}</div>}
        {bottomLeft && <div className={styles.bottomLeft}>{bottomLeft}</div>}
        {progress > 0 && (
          <div className={styles.progress}>
            <div style={{ width: `${Math.min(progress, 1) * 100}%` }} />
          </div>
        )}
        {children}
      </div>
      {caption !== undefined && captionPlace === 'below' && <div className={styles.below}>{caption}</div>}
    </>
  )
  return target ? (
    <FocusTarget {...target} {...frame}>
      {content}
    </FocusTarget>
  ) : (
    <div role={onSelect && 'button'} {...frame} onClick={onSelect}>
      {content}
    </div>
  )
}

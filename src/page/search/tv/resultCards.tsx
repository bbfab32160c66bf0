import type { IconName } from '../../ui/icons/icons'
import { FocusDot } from '../../ui/posters/badges'
import { CutText } from '../../ui/posters/CutText'
import { MissingPicture } from '../../ui/posters/missing'
import { Poster } from '../../ui/posters/Poster'
import styles from './resultCards.module.css'

interface CardProps {
  title: string
  picture: string | null | undefined
  /** Shown if there is no picture. */
  icon: IconName
  width?: number
  focused: boolean
  onSelect?: () => void
}

/** A title in the results of the TV search. The screen draws its own cursor. */
export const TvSearchResultTile = ({
  title,
  picture,
  isLogo,
  icon,
  width,
  focused,
  onSelect,
}: CardProps & { isLogo?: boolean }) => (
  <Poster
    className={styles.result}
    style={{ width }}
    picture={picture}
    fit={isLogo ? 'contain' : 'cover'}
    missing={<MissingPicture icon={icon} />}
    caption={<CutText lines={4}>{title}</CutText>}
    topLeft={focused && <FocusDot />}
    focused={focused}
    onSelect={onSelect}
  />
)

/** A title suggested in the TV search before the user has searched. */
export const TvResultCard = ({
  title,
  picture,
  icon,
  width,
  height,
  focused,
  onSelect,
}: CardProps & { height: number }) => (
  <Poster
    className={styles.result}
    style={{ width, height, fontSize: height >= 150 ? 10 : 9 }}
    picture={picture}
    missing={<MissingPicture icon={icon} />}
    caption={<CutText lines={4}>{title}</CutText>}
    topRight={focused && <FocusDot />}
    focused={focused}
    onSelect={onSelect}
  />
)

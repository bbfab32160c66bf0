import type { FocusNode, KeyHandler } from '../../ui/focus'
import type { IconName } from '../../ui/icons/icons'
import { OwnedBadge } from '../../ui/posters/badges'
import { CutText } from '../../ui/posters/CutText'
import { MissingPicture } from '../../ui/posters/missing'
import { Poster } from '../../ui/posters/Poster'
import styles from './GenrePosterTile.module.css'

interface Props {
  title: string
  picture: string | null | undefined
  /** Shown if there is no picture. */
  icon: IconName
  onSelect: () => void
  year: string
  owned: boolean
  node: FocusNode
  onKey: KeyHandler
}

/** A title in the TV's genre grid. */
export const GenrePosterTile = ({ title, year, picture, icon, owned, node, onSelect, onKey }: Props) => (
  <Poster
    className={styles.genre}
    picture={picture}
    missing={<MissingPicture icon={icon} size={32} />}
    caption={
      <>
        <CutText lines={2}>{title}</CutText>
        {year && <small>{year}</small>}
      </>
    }
    topRight={owned && <OwnedBadge />}
    target={{
      node,
      onKey,
      onSelect,
      scrollTo: { alignment: 0.3, ms: 0 },
    }}
  />
)

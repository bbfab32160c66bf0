import { OwnedBadge } from '../../ui/posters/badges'
import { MissingPicture } from '../../ui/posters/missing'
import { NameLine } from '../../ui/posters/NameLine'
import { Poster } from '../../ui/posters/Poster'
import { PosterName } from '../../ui/posters/PosterName'
import styles from './TitledPoster.module.css'

interface TitledPosterProps {
  title: string
  picture: string | null | undefined
  icon: 'movie' | 'series'
  width: number
  titleLines?: 1 | 2
  onSelect: () => void
  /** True if the title is in the user's own list. */
  owned?: boolean
}

/** A poster with the title below, for the rows of the phone and tablet home. */
export const TitledPoster = ({
  title,
  picture,
  icon,
  width,
  titleLines = 1,
  onSelect,
  owned,
}: TitledPosterProps) => (
  <div className={styles.place} style={{ width }}>
    <Poster
      className={styles.poster}
      style={{ height: width * 1.5 }}
      name={title}
      picture={picture}
      missing={<MissingPicture icon={icon} size={28} />}
      topRight={owned && <OwnedBadge />}
      target={{ label: title, onSelect }}
    />
    <PosterName className={styles.title} style={{ WebkitLineClamp: titleLines }} onSelect={onSelect}>
      {titleLines === 1 ? <NameLine name={title} /> : title}
    </PosterName>
  </div>
)

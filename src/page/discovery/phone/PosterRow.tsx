import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { kindOfTmdbItem } from '../../../core/discovery/tmdbItem'
import { hapticLight } from '../../ui/haptics'
import { useDeviceLayout } from '../../window/layout'
import type { HomeTitle } from '../HomeLists'
import { openHomeTitle } from '../openHomeTitle'
import { useIsOwned } from '../useIsOwned'
import styles from './PosterRow.module.css'
import { TitledPoster } from './TitledPoster'

/** Posters side by side, scrolled by touch. */
export const PosterRow = ({ children }: { children: ReactNode }) => (
  <div className={styles.row} onPointerDown={hapticLight}>
    {children}
  </div>
)

export const PosterSkeletons = () => (
  <div className={styles.row} aria-busy>
    {Array.from({ length: 10 }, (_, i) => (
      <div key={i} className={styles.skeleton} />
    ))}
  </div>
)

const usePosterWidth = (): number => (useDeviceLayout().width >= 700 ? 140 : 120)

interface TitleProps {
  title: HomeTitle
  owned?: boolean
}

/** The poster of a title. A title from the metadata service has a mark if it is in the user's list. */
export const HomePoster = ({ title }: TitleProps) =>
  title.own ? <PosterOfTitle title={title} /> : <TmdbPoster title={title} />

const TmdbPoster = observer(({ title }: TitleProps) => (
  <PosterOfTitle title={title} owned={useIsOwned(title)} />
))

const PosterOfTitle = ({ title, owned }: TitleProps) => (
  <TitledPoster
    title={title.title}
    picture={title.poster_path}
    icon={kindOfTmdbItem(title)}
    width={usePosterWidth()}
    owned={owned}
    onSelect={() => void openHomeTitle(title)}
  />
)

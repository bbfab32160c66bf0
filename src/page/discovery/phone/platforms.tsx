import { observer } from 'mobx-react-lite'
import {
  platformsForRegion,
  providerIdForRegion,
  type StreamingPlatform,
} from '../../../core/discovery/streamingPlatforms'
import { Artwork } from '../../ui/artwork/Artwork'
import { FocusTarget } from '../../ui/focus'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { keyOfTitle } from '../HomeLists'
import type { HomeState } from './HomeState'
import { HomePoster, PosterRow } from './PosterRow'
import styles from './platforms.module.css'

interface StripProps {
  home: HomeState
  onSelect: (platform: StreamingPlatform) => void
}

/** The logos of the country's streaming services, to select one. */
export const PlatformSelectorStrip = observer(({ home, onSelect }: StripProps) => {
  const { region, logos, news } = home
  return (
    <div className={styles.strip}>
      {region &&
        platformsForRegion('phone', region).map(platform => (
          <PlatformChip
            key={platform.id}
            name={platform.name}
            logo={logos[providerIdForRegion(platform, region)] ?? logos[platform.id]}
            selected={platform.id === news.platform?.id}
            onSelect={() => onSelect(platform)}
          />
        ))}
    </div>
  )
})

interface ChipProps {
  name: string
  logo: string | undefined
  selected: boolean
  onSelect: () => void
}

const PlatformChip = ({ name, logo, selected, onSelect }: ChipProps) => (
  <FocusTarget
    label={name}
    aria-label={name}
    aria-pressed={selected}
    className={styles.chip}
    onSelect={onSelect}
  >
    <div className={styles.logo}>
      <Artwork src={logo} fit="contain" shownWidth={36} fallback={<b>{name[0]}</b>} />
    </div>
  </FocusTarget>
)

/** Popular titles on the selected streaming service. */
export const PlatformNewsSection = observer(({ home }: { home: HomeState }) => {
  const { platform, items, isLoading } = home.news
  if (!platform) return <p className={styles.prompt}>Toca una plataforma para ver sus novedades</p>
  if (items.length === 0) {
    return (
      <div className={styles.news}>
        <p className={styles.nothing}>
          {isLoading ? (
            <ProgressRing size={28} color="rgb(255 255 255 / 54%)" />
          ) : (
            'Sin resultados para esta plataforma'
          )}
        </p>
      </div>
    )
  }
  return (
    <div className={styles.news}>
      <PosterRow key={platform.id}>
        {items.map(title => (
          <HomePoster key={keyOfTitle(title)} title={title} />
        ))}
      </PosterRow>
      <p className={styles.caption}>
        Información de catálogo proporcionada por TMDB · pulsa un título para buscarlo en tu lista.
      </p>
    </div>
  )
})

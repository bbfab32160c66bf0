import { observer } from 'mobx-react-lite'
import type { WatchHistory } from '../../../core/catalog'
import { kindOfTmdbItem } from '../../../core/discovery/tmdbItem'
import { nameOfRecord } from '../../../core/watching/recentWatches'
import { watchedPart } from '../../../core/watching/resume'
import type { DataApi, TmdbListName } from '../../../device/api'
import { confirmRemoveFromContinueWatching } from '../../ui/dialogs/confirmRemoveFromContinueWatching'
import { windowLayout } from '../../window/layout'
import { type HomeTitle, keyOfTitle } from '../HomeLists'
import { HomeRow } from '../HomeRow'
import { openHomeTitle } from '../openHomeTitle'
import { openTvWhereToWatch } from '../openTvWhereToWatch'
import { useIsOwned } from '../useIsOwned'
import { type AiPick, loadAiPicks, reasonOf } from './aiPicks'
import { TvHomeAiPickCard, TvHomeContinueCard, TvHomeNewsCard } from './cards'
import styles from './TvHomeSection.module.css'
import type { CardLook, TvHomeCard, TvHomeRow } from './TvHomeState'
import type { TvHomeTitles } from './TvHomeTitles'
import { tvHomeSizes } from './tvHomeSizes'

/**
 * The rows of the TV home below the featured titles, from top to bottom: `withKey` if there is a key for the metadata
 * service, otherwise `ofOwnList`. To add a row, add an entry here.
 */
export function rowsOfTvHome(
  home: TvHomeTitles,
  data: Pick<DataApi, 'getRecentWatchHistory'>,
): Record<'withKey' | 'ofOwnList', readonly TvHomeRow[]> {
  const { lists, begun, news } = home
  const source = () => lists.source
  const picks = new HomeRow({ source, load: () => loadAiPicks({ lists, data }) })
  const listed = (name: TmdbListName) => new HomeRow({ source, load: () => lists.fetchTmdbList(name) })

  const begunRow: TvHomeRow = {
    zone: 'begun',
    heading: (
      <>
        <h2>{'▶  CONTINUAR VIENDO'}</h2>
        <i className={styles.line} />
        <span className={styles.hint}>
          <b>OK</b> mantener · eliminar
        </span>
      </>
    ),
    keepsPlace: true,
    get cards(): readonly TvHomeCard[] {
      return begun.titles.map(watch => {
        const { key, record } = watch
        // A series is shown with its episode.
        const name = record.type === 'series' ? nameOfRecord(record) : begun.nameOf(record)
        return {
          key,
          draw: look => <BegunCard name={name} record={record} {...look} />,
          open: () => begun.goOn(watch),
          async hold() {
            if (await confirmRemoveFromContinueWatching({ name })) await begun.remove(watch)
          },
        }
      })
    },
    get posters() {
      return { height: 1.5 * tvHomeSizes(windowLayout).begun + 16, gap: 6 }
    },
  }

  const ofOwnList = [
    begunRow,
    titleRow(listed('trendingMoviesWeek'), { zone: 'movies', heading: <h2>{'🎬  CINE'}</h2> }),
    titleRow(listed('trendingSeriesWeek'), { zone: 'series', heading: <h2>{'📺  SERIES'}</h2> }),
  ]
  const withKey: TvHomeRow[] = [
    begunRow,
    {
      zone: 'picks',
      heading: (
        <>
          <h2>{'🤖  IA RECOMIENDA'}</h2>
          <span className={styles.personal}>✦ Personalizado para ti</span>
        </>
      ),
      get cards(): readonly TvHomeCard[] {
        return picks.items.map(pick => ({
          key: keyOfTitle(pick.title),
          draw: look => <PickCard pick={pick} {...look} />,
          open: () => openHomeTitle(pick.title),
        }))
      },
      get isLoading() {
        return picks.isLoading
      },
      refresh: () => picks.refresh(),
      get posters() {
        return { height: 1.5 * tvHomeSizes(windowLayout).pick + 52, gap: 10 }
      },
    },
    {
      zone: 'platforms',
      heading: <h2>{'🔔  NOVEDADES EN STREAMING'}</h2>,
      source: 'Datos facilitados por TMDB · solo informativos',
      get cards(): readonly TvHomeCard[] {
        return home.platforms.map(platform => ({
          key: platform.name,
          draw: ({ focused, onSelect }) => (
            <div
              role="button"
              className={styles.platform}
              style={platform === news.platform ? { background: platform.color } : undefined}
              aria-pressed={platform === news.platform}
              data-focused={focused || undefined}
              onClick={onSelect}
            >
              {platform.name}
            </div>
          ),
        }))
      },
      get index() {
        return Math.max(0, home.platforms.indexOf(news.platform!))
      },
      reach: index => void news.show(home.platforms[index], home.region),
    },
    titleRow(news, { zone: 'news', nothing: 'Sin resultados para esta plataforma' }),
    {
      zone: 'whereToWatch',
      heading: <h2>{'🔍  ¿DÓNDE VER CUALQUIER TÍTULO?'}</h2>,
      tip: 'Para buscar en tu lista IPTV → pestaña Buscar',
      cards: [
        {
          key: 'voice',
          draw: look => <ActionChip label="🎙 BUSCAR POR VOZ" primary {...look} />,
          open: () => openTvWhereToWatch({ startWithVoice: true }),
        },
        {
          key: 'keyboard',
          draw: look => <ActionChip label="⌨  ESCRIBIR TÍTULO" {...look} />,
          open: () => openTvWhereToWatch({ startWithKeyboard: true }),
        },
      ],
    },
  ]
  return { withKey, ofOwnList }
}

const titleRow = (
  row: HomeRow<HomeTitle>,
  texts: Pick<TvHomeRow, 'zone' | 'heading' | 'nothing'>,
): TvHomeRow => ({
  ...texts,
  get cards(): readonly TvHomeCard[] {
    return row.items.map(title => ({
      key: keyOfTitle(title),
      draw: look => <TitleCard title={title} {...look} />,
      open: () => openHomeTitle(title),
    }))
  },
  get isLoading() {
    return row.isLoading
  },
  refresh: () => row.refresh(),
  get posters() {
    return { height: 1.5 * tvHomeSizes(windowLayout).news + 36, gap: 8 }
  },
})

const TitleCard = observer(({ title, focused, onSelect }: CardLook & { title: HomeTitle }) => (
  <TvHomeNewsCard
    title={title.title}
    picture={title.poster_path}
    icon={kindOfTmdbItem(title)}
    width={tvHomeSizes(windowLayout).news}
    focused={focused}
    owned={useIsOwned(title)}
    onSelect={onSelect}
  />
))

const BegunCard = observer(({ name, record, ...look }: CardLook & { name: string; record: WatchHistory }) => {
  const { type, logo } = record
  return (
    <TvHomeContinueCard
      title={name}
      picture={logo}
      icon={type === 'series' || type === 'live' ? type : 'movie'}
      width={tvHomeSizes(windowLayout).begun}
      live={type === 'live'}
      progress={watchedPart(record) ?? 0}
      {...look}
    />
  )
})

const PickCard = observer(({ pick, focused, onSelect }: CardLook & { pick: AiPick }) => {
  const { title, poster_path } = pick.title
  const isOwned = useIsOwned(pick.title)
  return (
    <TvHomeAiPickCard
      title={title}
      picture={poster_path}
      icon={kindOfTmdbItem(pick.title)}
      width={tvHomeSizes(windowLayout).pick}
      focused={focused}
      owned={isOwned}
      {...reasonOf(pick, isOwned)}
      onSelect={onSelect}
    />
  )
})

const ActionChip = ({
  label,
  primary,
  focused,
  onSelect,
}: CardLook & { label: string; primary?: boolean }) => (
  <div
    role="button"
    className={styles.action}
    data-primary={primary}
    data-focused={focused || undefined}
    onClick={onSelect}
  >
    {label}
  </div>
)

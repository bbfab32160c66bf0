/*
 * Draws a `TvWhereToWatch` finder's state as the pane beside the results and holds no data of its
 * own. The finder decides the order of the sections, so the layout and the arrow keys agree on
 * what is above what. Its zone and cursor determine the highlighted tile or row, and a tap is
 * reported back to it by index. Both sections also turn the cursor into a scroll offset by adding
 * up fixed distances, and an effect animates the scroll whenever that offset changes.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef } from 'react'
import { streamItemKey } from '../../../core/catalog'
import { kindOfTmdbItem, type TmdbItem } from '../../../core/discovery/tmdbItem'
import { buildProviderLink } from '../../../core/discovery/watchProviders'
import { Artwork } from '../../ui/artwork/Artwork'
import { Icon } from '../../ui/icons/Icon'
import { animateScrollTo } from '../../ui/motion'
import { ProgressRing } from '../../ui/states/ProgressRing'
import styles from './FoundTitle.module.css'
import type { TvWhereToWatch } from './TvWhereToWatch'
import { WhereToWatchGroupHeader, WhereToWatchItemRow, WhereToWatchProviderTile } from './WhereToWatchCards'

interface Props {
  finder: TvWhereToWatch
}

/** Shown beside the results: details of the selected title, services that have it, and the user's own copies. */
export const FoundTitle = observer(({ finder }: Props) => {
  const { selected, sections } = finder
  // A new search clears the selection at once, so the pane disappears until results arrive and the
  // first one is selected.
  if (!selected) return null
  return (
    <div className={styles.found}>
      <div className={styles.backdrop}>
        <Artwork key={selected.backdrop_path} src={selected.backdrop_path || undefined} fallback={null} />
      </div>
      <Facts title={selected} />
      <div className={styles.sections}>
        {sections.map(section =>
          section === 'providers' ? (
            <Providers key={section} finder={finder} />
          ) : (
            <Copies key={section} finder={finder} />
          ),
        )}
      </div>
    </div>
  )
})

const Facts = ({ title }: { title: TmdbItem }) => {
  const kind = kindOfTmdbItem(title)
  // `||` also skips an empty `release_date`, so `first_air_date` gets its turn. Below,
  // `2019-05-01` becomes `2019`, and anything shorter than four characters shows no year.
  const date = title.release_date || title.first_air_date
  return (
    <div className={styles.facts}>
      <div className={styles.poster}>
        <Artwork
          key={title.poster_path}
          src={title.poster_path || undefined}
          shownWidth={120}
          fallback={<Icon name={kind} size={32} />}
        />
        <b>{kind === 'movie' ? '🎬  PELÍCULA' : '📺  SERIE'}</b>
      </div>
      {date.length >= 4 && <p className={styles.year}>{date.slice(0, 4)}</p>}
      <h1 className={styles.title}>{title.title}</h1>
      {title.vote_average && (
        <p className={styles.vote}>
          <Icon name="starred" size={12} />
          {title.vote_average}
          <small> / 10</small>
        </p>
      )}
      {title.overview && <p className={styles.overview}>{title.overview}</p>}
    </div>
  )
}

/** Distances from one service, group heading or copy to the next, for scrolling to the cursor. */
const providerPitch = 90
/**
 * Headings and copies share one list but differ in height, so the two are added up separately. If
 * the drawn heights change, these numbers must follow, or the scroll drifts further off with each
 * row.
 */
const groupPitch = 36
const itemPitch = 40

const Providers = observer(({ finder }: Props) => {
  // `titleToWatch` is derived from the selected title, and this section is only rendered when
  // there is one, which is why it can be asserted below.
  const { offers, haveOffersFailed, titleToWatch, zone, cursor } = finder
  const row = useRef<HTMLDivElement>(null)
  const left = cursor.providers * providerPitch
  useEffect(() => {
    // The row isn't in the page while the message about missing services takes its place, so the
    // ref can be null.
    if (row.current) animateScrollTo(row.current, { left }, { ms: 160 })
  }, [left])
  return (
    <Section
      title="DÓNDE VER FUERA"
      hint="←→ scroll  ·  OK Abrir"
      isFocused={zone === 'providers'}
      isLoading={!offers}
      count={offers?.providers.length}
    >
      {offers?.providers.length === 0 ? (
        <p className={styles.nothing}>
          {haveOffersFailed
            ? 'No se pudieron cargar las plataformas. Pulsa OK en el título para reintentar.'
            : 'No disponible en plataformas de esta región'}
        </p>
      ) : (
        <div ref={row} className={styles.providers}>
          {!offers &&
            [0, 1, 2].map(index => <i key={index} data-highlighted={zone === 'providers' || undefined} />)}
          {offers?.providers.map((provider, index) => (
            <WhereToWatchProviderTile
              key={provider.providerId}
              provider={provider}
              highlighted={zone === 'providers' && cursor.providers === index}
              hasLink={Boolean(buildProviderLink(titleToWatch!, provider, offers.link))}
              onSelect={() => finder.tapProvider(index)}
            />
          ))}
        </div>
      )}
    </Section>
  )
})

const Copies = observer(({ finder }: Props) => {
  const { copies, zone, cursor } = finder
  const list = useRef<HTMLDivElement>(null)
  const rows = copies?.rows ?? []
  // Sums the heights of the rows above the cursor. With the cursor on row 2, below a heading and
  // one copy, that is 36 + 40 = 76.
  const top = rows.slice(0, cursor.copies).reduce((sum, { item }) => sum + (item ? itemPitch : groupPitch), 0)
  useEffect(() => {
    if (list.current) animateScrollTo(list.current, { top }, { ms: 160 })
  }, [top])
  return (
    <Section
      title="EN TU CATÁLOGO"
      hint="↑↓ Navegar  ·  OK Expandir/Reproducir"
      isFocused={zone === 'copies'}
      isLoading={!copies}
      count={copies?.count}
    >
      <div ref={list} className={styles.copies}>
        {rows.map(({ group, item }, index) => {
          // `index` counts headings and copies alike, as `cursor.copies` and `tapRow` do. A tap
          // toggles a heading but opens a copy.
          const place = {
            highlighted: zone === 'copies' && cursor.copies === index,
            onSelect: () => finder.tapRow(index),
          }
          if (item) return <WhereToWatchItemRow key={streamItemKey(item)} item={item} {...place} />
          // Rows are derived from `copies`, and `group` is an index into its `groups`, so both
          // assertions hold whenever there is a row to draw.
          const { name, items } = copies!.groups[group]!
          return (
            <WhereToWatchGroupHeader
              key={`group ${name}`}
              name={name || '(sin categoría)'}
              count={items.length}
              expanded={copies!.isOpen(group)}
              {...place}
            />
          )
        })}
      </div>
    </Section>
  )
})

interface SectionProps {
  title: string
  /** What the keys do; shown while the cursor is in this section. */
  hint: string
  isFocused: boolean
  isLoading: boolean
  /**
   * Undefined while loading. Zero is hidden as well, so an empty section shows no number.
   */
  count: number | undefined
  children: ReactNode
}

const Section = ({ title, hint, isFocused, isLoading, count, children }: SectionProps) => (
  <section className={styles.section} data-focused={isFocused || undefined}>
    <h2 className={styles.heading}>
      {title}
      {isLoading && <ProgressRing size={10} />}
      {count ? <b>{count}</b> : null}
      {isFocused && <small>{hint}</small>}
    </h2>
    {children}
  </section>
)

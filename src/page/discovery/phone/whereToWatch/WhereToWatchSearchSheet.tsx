import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { kindOfTmdbItem, type TmdbItem } from '../../../../core/discovery/tmdbItem'
import type { WatchProviders } from '../../../../core/discovery/watchProviders'
import { Latest } from '../../../../core/latest'
import { Artwork } from '../../../ui/artwork/Artwork'
import { FocusNode, FocusTarget, onKeys } from '../../../ui/focus'
import { SearchField } from '../../../ui/forms/SearchField'
import { HeaderIconButton } from '../../../ui/frame'
import { Icon } from '../../../ui/icons/Icon'
import { type Close, replaceSnackBar } from '../../../ui/routes'
import { ProgressRing } from '../../../ui/states/ProgressRing'
import { StateMessage } from '../../../ui/states/StateMessage'
import { useAppObjects } from '../../../window/AppObjects'
import { WhereToWatchSearch } from './WhereToWatchSearch'
import styles from './whereToWatch.module.css'

export interface FoundTitle {
  title: TmdbItem
  offers: WatchProviders
}

/** Finds a title, and the streaming services that have it. */
export const WhereToWatchSearchSheet = observer(({ close }: { close: Close<FoundTitle> }) => {
  const { discovery } = useAppObjects().device
  const [search] = useState(() => new WhereToWatchSearch(discovery))
  useEffect(() => () => search.close(), [search])
  const choices = useRef(new Latest()).current
  const [chosen, setChosen] = useState<TmdbItem>()

  const openProvidersForResult = async (title: TmdbItem) => {
    const tmdbId = Number(title.id)
    if (!tmdbId) return
    const isWanted = choices.begin()
    setChosen(title)
    const offers = await discovery
      .fetchWatchProviders(kindOfTmdbItem(title), tmdbId, 'ES')
      .catch(() => undefined)
    if (!isWanted()) return
    if (offers) return close({ title, offers })
    setChosen(undefined)
    replaceSnackBar('No se pudieron cargar las plataformas.', { error: true })
  }

  return (
    <div className={styles.sheet}>
      <header className={styles.header}>
        <h2>¿Dónde lo veo?</h2>
        <HeaderIconButton icon="close" tooltip="Cerrar" onSelect={() => close()} />
      </header>
      <p className={styles.hint}>Busca cualquier película o serie</p>
      <TitleSearch search={search} />
      {search.results.length > 0 ? (
        <div className={styles.results}>
          {search.results.map(title => (
            <ResultRow
              key={`${title.media_type}${title.id}`}
              title={title}
              isChosen={title === chosen}
              onSelect={() => void openProvidersForResult(title)}
            />
          ))}
        </div>
      ) : search.hasFailed && !search.isLoading ? (
        <div className={styles.nothing}>
          <StateMessage
            error
            icon="cloudOff"
            title="No se pudo buscar"
            text="Comprueba la conexión."
            action={{ label: 'Reintentar', icon: 'refresh', onSelect: () => void search.search() }}
          />
        </div>
      ) : (
        <p className={styles.nothing}>
          {!search.isLoading &&
            (search.searched
              ? `Sin resultados para "${search.searched}"`
              : 'Escribe al menos 3 caracteres para buscar')}
        </p>
      )}
    </div>
  )
})

const TitleSearch = observer(({ search }: { search: WhereToWatchSearch }) => {
  const [node] = useState(() => new FocusNode('where_to_watch_field'))
  useEffect(() => node.focus(), [node])
  return (
    <SearchField
      node={node}
      className={styles.field}
      value={search.text}
      onChange={text => search.type(text)}
      onKey={onKeys({ ok: () => void search.search() })}
      placeholder="Ej: Inception, Breaking Bad…"
      onClear={() => {
        search.clear()
        node.focus()
      }}
    >
      {search.isLoading && <ProgressRing size={18} />}
    </SearchField>
  )
})

interface RowProps {
  title: TmdbItem
  /** True after the user has chosen this title, while the streaming services that have it are loading. */
  isChosen: boolean
  onSelect: () => void
}

const ResultRow = ({ title, isChosen, onSelect }: RowProps) => {
  const isSeries = title.media_type === 'tv'
  const date = isSeries ? title.first_air_date : title.release_date
  const kind = isSeries ? 'Serie' : 'Película'
  return (
    <FocusTarget label={title.title} className={styles.result} onSelect={onSelect}>
      <div className={styles.poster}>
        <Artwork src={title.poster_path} shownWidth={40} fallback={<Icon name="movie" size={18} />} />
      </div>
      <div className={styles.texts}>
        <strong>{title.title}</strong>
        <small>{date.length >= 4 ? `${kind} · ${date.slice(0, 4)}` : kind}</small>
      </div>
      {isChosen ? <ProgressRing size={18} /> : <Icon name="chevronRight" size={20} />}
    </FocusTarget>
  )
}

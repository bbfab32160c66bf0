import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { contentKindOf } from '../../../../core/catalog'
import {
  addWhereToWatchUtm,
  buildProviderLink,
  titleToWatch,
  type WatchProviderOffer,
} from '../../../../core/discovery/watchProviders'
import { openWatchLink } from '../../../details/openWatchLink'
import { WatchProviderChip } from '../../../details/WatchProviderChip'
import { FocusTarget, TvFocusHighlight } from '../../../ui/focus'
import { HeaderIconButton } from '../../../ui/frame'
import { Icon } from '../../../ui/icons/Icon'
import type { Close } from '../../../ui/routes'
import { ProgressLine } from '../../../ui/states/ProgressLine'
import { useAppObjects } from '../../../window/AppObjects'
import { type FoundCopy, findOwnCopy } from '../../findOwnCopy'
import type { FoundTitle } from './WhereToWatchSearchSheet'
import styles from './whereToWatch.module.css'

/** The streaming services that have a title, with links, and the user's own copy. */
export const WatchProvidersSheet = observer(
  ({ title, offers, close }: FoundTitle & { close: Close<FoundCopy> }) => {
    const app = useAppObjects()
    const [copy, setCopy] = useState<FoundCopy | null>()
    const toWatch = titleToWatch(title)
    const { kind } = toWatch
    useEffect(() => {
      let isWanted = true
      const { titles, favorites } = app.catalog
      const groups = favorites.groupsOf(contentKindOf(kind))
      void findOwnCopy(titles, title, groups).then(found => isWanted && setCopy(found))
      return () => {
        isWanted = false
      }
    }, [app, kind, title])

    const { providers, link = '' } = offers
    const external = addWhereToWatchUtm(link, kind)
    const leave = (url: string, source: string, provider?: WatchProviderOffer) =>
      void openWatchLink(app, toWatch, provider ? { url, source, provider } : { url, source })
    return (
      <div className={styles.sheet} data-tall>
        <header className={styles.header}>
          <h2>Dónde verlo</h2>
          <HeaderIconButton icon="close" tooltip="Cerrar" onSelect={() => close()} />
        </header>
        {title.title && <p className={styles.name}>{title.title}</p>}
        <div className={styles.copy}>
          {copy === undefined && <ProgressLine thickness={2} />}
          {copy && <CatalogMatchCard copy={copy} onOpen={() => close(copy)} />}
        </div>
        {providers.length > 0 ? (
          <div className={styles.providers}>
            {providers.map(provider => {
              const url = buildProviderLink(toWatch, provider, external)
              return (
                <WatchProviderChip
                  key={provider.providerId}
                  provider={provider}
                  onSelect={url ? () => leave(url, 'home_where_to_watch_provider_chip', provider) : undefined}
                />
              )
            })}
          </div>
        ) : (
          <p className={styles.nothing}>No hay plataformas disponibles para esta región en este momento.</p>
        )}
        {link.trim() && (
          <TvFocusHighlight
            label="where_to_watch_external"
            borderRadius={10}
            onSelect={() => external && leave(external, 'home_where_to_watch_external')}
          >
            <div className={styles.external}>
              <Icon name="openExternal" size={16} />
              Abrir disponibilidad externa
            </div>
          </TvFocusHighlight>
        )}
      </div>
    )
  },
)

const CatalogMatchCard = ({ copy, onOpen }: { copy: FoundCopy; onOpen: () => void }) => (
  <div className={styles.match} data-confirmed={copy.isConfirmed || undefined}>
    <Icon name={copy.isConfirmed ? 'success' : 'info'} size={22} />
    <div className={styles.texts}>
      <strong>{copy.isConfirmed ? 'En tu biblioteca' : 'Puede estar disponible'}</strong>
      <small>{copy.isConfirmed ? copy.item.categoryName : 'Verifica el idioma'}</small>
    </div>
    {copy.isConfirmed && (
      <FocusTarget label="where_to_watch_own" className={styles.see} onSelect={onOpen}>
        Ver
      </FocusTarget>
    )}
  </div>
)

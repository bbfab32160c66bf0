/*
 * Shows where a title can be streamed, either as a card on its page or in a sheet. Both wrap
 * Services, which reads the offers from the shared UnifiedTitle, so a load started in one place
 * updates the other. A service opens through openWatchLink, and two more buttons lead to the
 * external availability page and to TMDB.
 */
import { observer } from 'mobx-react-lite'
import { mediaTypeOf } from '../../../core/discovery/tmdbItem'
import { buildProviderLink, type TitleToWatch } from '../../../core/discovery/watchProviders'
import { FormActionButton } from '../../ui/forms/FormActionButton'
import { TextButton } from '../../ui/forms/TextButton'
import { openExternalLink } from '../../ui/links/openExternalLink'
import { openSheet } from '../../ui/routes'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { openWatchLink } from '../openWatchLink'
import { WatchProviderChip } from '../WatchProviderChip'
import { DetailsCard } from './DetailsCard'
import type { UnifiedTitle } from './UnifiedTitle'
import styles from './WhereToWatch.module.css'

interface Props {
  title: UnifiedTitle
}

/** The streaming services that have the title. Renders nothing if there are none. */
export const WhereToWatch = observer(({ title }: Props) =>
  title.isLoadingOffers || title.offers.providers.length > 0 ? (
    <DetailsCard label="DÓNDE VER">
      <Services title={title} source="unified_details_where_to_watch_chip" />
    </DetailsCard>
  ) : null,
)

/**
 * Opens a sheet with the streaming services that have a title, for titles the user doesn't have. The services load
 * while the sheet is open.
 */
export async function openWhereToWatch(title: UnifiedTitle): Promise<void> {
  // Not awaited, so the sheet opens at once and shows the progress ring. The call returns early if
  // services are loading or already there; after a failure or an empty answer, opening the sheet
  // requests them again.
  void title.loadOffers()
  await openSheet<void>(() => <Sheet title={title} />, {
    radius: 18,
    background: '#121212',
    label: 'Dónde verlo',
  })
}

/**
 * Needs no observer, as it reads nothing from the title: Services does.
 */
const Sheet = ({ title }: Props) => (
  <div className={styles.sheet} data-large>
    <Services title={title} source="unified_details_where_to_watch_sheet_chip" />
  </div>
)

/**
 * Loading is checked first, because haveOffersFailed keeps its old value during a retry. The
 * failure and empty states show up in the sheet, since the card disappears when nothing is loading
 * and there are no services.
 */
const Services = observer(({ title, source }: Props & { source: string }) => {
  const app = useAppObjects()
  // loadOffers can be taken off the title and called alone because the class binds its methods
  // with autoBind.
  const { info, offers, isLoadingOffers, haveOffersFailed, loadOffers } = title
  // A blank link becomes an empty string, which hides the external button.
  const link = offers.link?.trim()
  const toWatch: TitleToWatch = info
  return (
    <>
      <h3 className={styles.heading}>Dónde verlo</h3>
      <p className={styles.title}>{info.title}</p>
      {isLoadingOffers ? (
        <div className={styles.waiting}>
          <ProgressRing size={28} />
        </div>
      ) : offers.providers.length > 0 ? (
        <div className={styles.services}>
          {offers.providers.map(provider => {
            const url = buildProviderLink(toWatch, provider, link)
            // A service without a URL keeps its chip, but the chip has no action.
            const open = url ? () => void openWatchLink(app, toWatch, { url, source, provider }) : undefined
            return <WatchProviderChip key={provider.providerId} provider={provider} onSelect={open} />
          })}
        </div>
      ) : haveOffersFailed ? (
        <StateMessage
          error
          icon="cloudOff"
          title="No se pudieron cargar las plataformas."
          action={{ label: 'Reintentar', icon: 'refresh', onSelect: () => void loadOffers() }}
        />
      ) : (
        <p className={styles.nothing}>No hay plataformas disponibles para esta región en este momento.</p>
      )}
      {link && (
        <FormActionButton
          variant="outlined"
          icon="openExternal"
          label="Abrir disponibilidad externa"
          onSelect={() => void openExternalLink(app, link, 'disponibilidad')}
        />
      )}
      <div className={styles.page}>
        <TextButton label="Abrir ficha TMDB" onSelect={() => void openTmdbWebPage(app, info)} />
      </div>
    </>
  )
})

async function openTmdbWebPage({ device }: AppObjects, { kind, tmdbId }: TitleToWatch) {
  const { titles } = await device.platform.webPages()
  // Leaves exactly one slash before the media type, whether the base address ends in none or
  // several: "a/b" and "a/b//" both become "a/b/".
  const page = `${titles.replace(/\/*$/, '/')}${mediaTypeOf(kind)}/${tmdbId}`
  // A failure to open the page is ignored, and the user sees no message.
  await device.platform.openExternal(page).catch(() => false)
}

import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { kindOfTmdbItem, type TmdbItem } from '../../../core/discovery/tmdbItem'
import { buildProviderLink } from '../../../core/discovery/watchProviders'
import { openWatchLink } from '../../details/openWatchLink'
import { FocusNode, FocusTarget } from '../../ui/focus'
import { KeyHintChip, TvSafeArea } from '../../ui/frame'
import { Icon } from '../../ui/icons/Icon'
import { showTvSearchInputDialog } from '../../ui/keyboard/TvSearchInputDialog'
import { animateScrollTo } from '../../ui/motion'
import { replaceSnackBar } from '../../ui/routes'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { StateMessage } from '../../ui/states/StateMessage'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { windowLayout } from '../../window/layout'
import { openCatalogItem } from '../openCatalogItem'
import { FoundTitle } from './FoundTitle'
import { TvWhereToWatch } from './TvWhereToWatch'
import styles from './TvWhereToWatchScreen.module.css'
import { VoiceCover } from './VoiceCover'
import { WhereToWatchActionCard, WhereToWatchInputChip, WhereToWatchResultCard } from './WhereToWatchCards'

export interface TvWhereToWatchOptions {
  /** Starts listening when the screen opens. */
  startWithVoice?: boolean
  /** Opens the keyboard when the screen opens. */
  startWithKeyboard?: boolean
}

type Props = TvWhereToWatchOptions & { close: () => void }

/** "¿Dónde lo veo?": finds out which streaming services have a title, and whether the user's active list does. */
export const TvWhereToWatchScreen = observer(({ startWithVoice, startWithKeyboard, close }: Props) => {
  const app = useAppObjects()
  const [node] = useState(() => new FocusNode('tv_donde_ver_screen'))
  const [finder] = useState(() => makeFinder(app))
  useEffect(() => {
    node.focus()
    const frame = requestAnimationFrame(() => {
      if (startWithVoice) void finder.askByVoice()
      else if (startWithKeyboard) void finder.askByKeyboard()
    })
    return () => {
      cancelAnimationFrame(frame)
      finder.close()
    }
  }, [node, finder, startWithVoice, startWithKeyboard])

  const isAsked = Boolean(startWithVoice || startWithKeyboard)
  return (
    <FocusTarget node={node} className={styles.screen} onKey={finder.onKey}>
      <TvSafeArea>
        <div className={styles.column} data-covered={finder.spoken.phase !== 'idle' || undefined}>
          <TopBar finder={finder} isAsked={isAsked} close={close} />
          <Body finder={finder} isAsked={isAsked} />
        </div>
      </TvSafeArea>
      {finder.spoken.phase !== 'idle' && <VoiceCover spoken={finder.spoken} />}
    </FocusTarget>
  )
})

const makeFinder = (app: AppObjects) =>
  new TvWhereToWatch({
    discovery: app.device.discovery,
    titles: app.catalog.titles,
    favorites: app.catalog.favorites,
    askForText: typed => showTvSearchInputDialog('', '¿Dónde lo veo?', { openWithKeyboard: true, typed }),
    openProvider(title, { providers, link }, index) {
      const provider = providers[index]!
      const url = buildProviderLink(title, provider, link)
      const source = 'tv_donde_ver_provider'
      if (url) void openWatchLink(app, title, { url, source, provider, confirm: true })
    },
    openCopy: item => void openCatalogItem(app, item, { returnsToOpener: true }),
    onVoiceMissing: () =>
      replaceSnackBar('Voz no disponible. Usa el teclado en pantalla.', { icon: 'microphone' }),
  })

interface PartProps {
  finder: TvWhereToWatch
}

interface AskedProps extends PartProps {
  /** True if the page opened with voice or keyboard input. The cards that offer both are then left out. */
  isAsked: boolean
}

const TopBar = observer(({ finder, isAsked, close }: AskedProps & Pick<Props, 'close'>) => {
  const { query, zone, cursor, phase } = finder
  // While the large cards for voice and keyboard are shown below, they have the cursor instead of these buttons.
  const hasCursor = zone === 'header' && (isAsked || phase !== 'idle')
  const highlighted = (index: number) => hasCursor && cursor.header === index
  return (
    <header className={styles.bar}>
      {/* On a TV, the remote has a key for it. */}
      {!windowLayout.isTvDevice && (
        <WhereToWatchInputChip icon="back" label="ATRÁS" highlighted={false} onSelect={close} />
      )}
      <Icon name="search" size={18} />
      <p className={styles.query} data-empty={!query || undefined}>
        {query ? `"${query}"` : '¿Dónde lo veo?'}
      </p>
      <WhereToWatchInputChip
        icon="microphone"
        label="VOZ"
        highlighted={highlighted(0)}
        onSelect={() => void finder.askByVoice()}
      />
      <WhereToWatchInputChip
        icon="keyboard"
        label="TECLADO"
        highlighted={highlighted(1)}
        onSelect={() => void finder.askByKeyboard()}
      />
    </header>
  )
})

const Body = observer(({ finder, isAsked }: AskedProps) => {
  switch (finder.phase) {
    case 'idle':
      return (
        <>
          {isAsked ? (
            <StateMessage icon="series" title="Usa los botones de arriba para buscar" />
          ) : (
            <Beginning finder={finder} />
          )}
          <Hints finder={finder} />
        </>
      )
    case 'searching':
      return (
        <div className={styles.searching}>
          <ProgressRing />
          <p>{`Buscando "${finder.query}"…`}</p>
        </div>
      )
    case 'empty':
      return <NothingFound query={finder.query} />
    case 'failed':
      return (
        <div className={styles.searching}>
          <StateMessage error icon="cloudOff" title="No se pudo buscar" text="Comprueba la conexión." />
          <WhereToWatchInputChip
            icon="refresh"
            label="REINTENTAR"
            highlighted={finder.zone === 'retry'}
            onSelect={() => void finder.retry()}
          />
        </div>
      )
    case 'split':
      return (
        <>
          <div className={styles.split}>
            <Results finder={finder} />
            <FoundTitle finder={finder} />
          </div>
          <Hints finder={finder}>
            <div role="button" className={styles.anew} onClick={finder.startAnew}>
              Buscar otro título
            </div>
          </Hints>
        </>
      )
  }
})

const Beginning = observer(({ finder }: PartProps) => {
  const { zone, cursor } = finder
  return (
    <div className={styles.beginning}>
      <Icon name="series" size={40} />
      <p>Descubre dónde ver cualquier título</p>
      <div className={styles.ways}>
        <WhereToWatchActionCard
          icon="microphone"
          title="BUSCAR POR VOZ"
          subtitle="Di el nombre del título"
          highlighted={zone === 'header' && cursor.header === 0}
          onSelect={() => void finder.askByVoice()}
        />
        <WhereToWatchActionCard
          icon="keyboard"
          title="ESCRIBIR TÍTULO"
          subtitle="Abre el teclado en pantalla"
          highlighted={zone === 'header' && cursor.header === 1}
          onSelect={() => void finder.askByKeyboard()}
        />
      </div>
    </div>
  )
})

const NothingFound = ({ query }: { query: string }) => (
  <StateMessage icon="searchEmpty" title={`"${query}"`} text="No encontrado en ninguna plataforma" />
)

/** Distance from the top of one result to the next, for scrolling to the cursor. */
const resultPitch = 86

const Results = observer(({ finder }: PartProps) => {
  const { results, selected, zone, cursor } = finder
  const list = useRef<HTMLDivElement>(null)
  const top = cursor.results * resultPitch
  useEffect(() => animateScrollTo(list.current!, { top }, { ms: 160 }), [top])
  return (
    <section className={styles.results}>
      <h2 className={styles.heading}>
        ELIGE EL TÍTULO
        <small>↑↓ · OK/→</small>
      </h2>
      <div ref={list} className={styles.list}>
        {results.map((result: TmdbItem, index) => (
          <WhereToWatchResultCard
            key={`${kindOfTmdbItem(result)}${result.id}`}
            result={result}
            highlighted={zone === 'results' && cursor.results === index}
            selected={result === selected}
            onSelect={() => finder.tapResult(index)}
          />
        ))}
      </div>
    </section>
  )
})

type Hint = [key: string, label: string]

/** What the keys do at the cursor's position, without keys that do nothing there. */
function hintsFor({ zone, sections, offers, copies }: TvWhereToWatch): Hint[] {
  const areCopiesAbove = sections[0] === 'copies'
  switch (zone) {
    case 'retry':
      return []
    case 'header':
      return [
        ['←→', 'VOZ/TECLADO'],
        ['OK', 'Activar'],
      ]
    case 'results':
      return [
        ['↑↓', 'Lista'],
        ['→/OK', 'Ver detalles'],
        ['↩', 'Salir'],
      ]
    case 'providers': {
      const toCopies: Hint[] = copies?.count ? [[areCopiesAbove ? '↑' : '↓', 'Catálogo']] : []
      return [['←→', 'Navegar'], ['OK', 'Abrir'], ...toCopies, ['←', 'Lista']]
    }
    case 'copies': {
      const toProviders: Hint[] = offers?.providers.length ? [[areCopiesAbove ? '↓' : '↑', 'Providers']] : []
      return [['↑↓', 'Navegar'], ['OK', 'Expandir/Ver'], ...toProviders, ['←', 'Lista']]
    }
  }
}

const Hints = observer(({ finder, children }: PartProps & { children?: ReactNode }) => (
  <footer className={styles.hints}>
    {hintsFor(finder).map(([keyLabel, label]) => (
      <KeyHintChip key={keyLabel} keyLabel={keyLabel} label={label} />
    ))}
    {children}
  </footer>
))

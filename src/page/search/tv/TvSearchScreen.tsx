import { reaction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { FocusNode, FocusScope, FocusTarget, useShellScope } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { openPage } from '../../ui/routes'
import { ProgressRing } from '../../ui/states/ProgressRing'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { useSectionVisits } from '../../window/SectionScope'
import { FavoriteGroupSuggestions } from '../FavoriteGroupSuggestions'
import { openSearchResult } from './openSearchResult'
import { sectionTitles } from './ResultColumns'
import { TvAllResultsScreen } from './TvAllResultsScreen'
import { TvListening } from './TvListening'
import { TvResultColumns } from './TvResultColumns'
import { TvSearchHeader } from './TvSearchHeader'
import { TvSearchKeyboard } from './TvSearchKeyboard'
import styles from './TvSearchScreen.module.css'
import { TvSearchState } from './TvSearchState'
import { TvSuggestions } from './TvSuggestions'

/** The TV section "Buscar", which searches all lists for spoken or typed text. */
export const TvSearchScreen = observer(() => {
  const app = useAppObjects()
  const shell = useShellScope()
  const [screen] = useState(() => new FocusNode('tv_search'))
  const [search] = useState(() =>
    makeSearch(app, {
      leaveUpwards: () => shell?.focusTopNavigation(),
      isHere: () => screen.containsFocus,
    }),
  )
  useSectionVisits({
    onShownAgain: () => void search.refreshSuggestions(),
    onHidden: search.leave,
    onEntered: () => search.enter(shell?.takeTyped()),
  })
  useEffect(() => {
    const { suggestions } = search
    const stop = reaction(
      () => [app.catalog.edition, suggestions.movieGroups, suggestions.seriesGroups],
      () => void search.refreshSuggestions(),
      { fireImmediately: true },
    )
    return () => {
      stop()
      search.stop()
    }
  }, [app, search])

  return (
    <FocusScope node={screen} onKey={search.onKey} className={styles.screen}>
      <TvSearchHeader search={search} aiStatus={app.aiStatus} />
      <FocusTarget
        node={search.body}
        className={styles.body}
        selectKeys={() => false}
        onFocusChange={focused => focused && search.noteBodyFocus()}
      >
        <Content search={search} />
        {search.isKeyboardShown && <TvSearchKeyboard search={search} />}
      </FocusTarget>
      {search.spoken.phase !== 'idle' && <TvListening spoken={search.spoken} />}
    </FocusScope>
  )
})

type Surroundings = Pick<ConstructorParameters<typeof TvSearchState>[0], 'leaveUpwards' | 'isHere'>

const makeSearch = (app: AppObjects, surroundings: Surroundings) =>
  new TvSearchState({
    ...surroundings,
    search: app.device.search,
    aiStatus: app.aiStatus,
    suggestions: new FavoriteGroupSuggestions(app.catalog, app.device.search, { titlesPerKind: 10 }),
    open: item => openSearchResult(app, item),
    openAll: ({ section }, { name, items }) =>
      openPage<void>(close => (
        <TvAllResultsScreen title={name || sectionTitles[section]} items={items} close={close} />
      )),
  })

const Content = observer(({ search }: { search: TvSearchState }) => {
  const { results, zone, query, suggestionRow: row, suggestionIndex: index } = search
  if (search.isWaitingShown) {
    return (
      <div className={styles.ring}>
        <ProgressRing label="Buscando" />
      </div>
    )
  }
  if (!results) {
    return (
      <TvSuggestions
        suggestions={search.suggestions}
        cursor={zone === 'suggestions' ? { row, index } : undefined}
        isCovered={search.isKeyboardShown}
        onSelect={search.tapSuggestion}
      />
    )
  }
  if (!results.isEmpty) {
    return <TvResultColumns results={results} focused={zone === 'results'} onSelect={search.tapRow} />
  }
  return (
    <div className={styles.nothing}>
      <Icon name="searchEmpty" size={44} />
      <p className={styles.sought}>"{query}"</p>
      <p>No encontrado en tu catálogo</p>
      <small>↑ barra · botón ✕ para limpiar</small>
    </div>
  )
})

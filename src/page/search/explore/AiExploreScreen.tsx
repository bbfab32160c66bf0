import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { exploreRegion } from '../../../core/regions'
import { HomeLists } from '../../discovery/HomeLists'
import { FocusScope, FocusTarget, focusAfterFrame, onKeys } from '../../ui/focus'
import { afterFrame } from '../../ui/focus/FocusNode'
import { HeaderIconButton, MetallicTitle } from '../../ui/frame'
import { ProgressLine } from '../../ui/states/ProgressLine'
import { ListeningSheet } from '../../ui/voice/ListeningSheet'
import { type AppObjects, useAppObjects } from '../../window/AppObjects'
import { bilingual, deviceLocale } from '../../window/language'
import { useDeviceLayout, usesLandscapeLayout } from '../../window/layout'
import { useAppResumed } from '../../window/platform/appLifecycle'
import { useSection, useSectionVisits } from '../../window/SectionScope'
import { type GeminiUse, restingTexts } from '../AiStatus'
import { ClipboardKeyOffer } from '../ClipboardKeyOffer'
import { showAiKeySetupSheet } from '../showAiKeySetupSheet'
import styles from './AiExploreScreen.module.css'
import { ExploreColumn } from './column/ExploreColumn'
import { ExploreState } from './ExploreState'
import { SearchExplorePanel } from './panel/SearchExplorePanel'

/**
 * The section "DESCUBRIR" on phones and tablets, for browsing titles by genre and searching the user's lists by voice
 * or text.
 */
export const AiExploreScreen = observer(({ close }: { close?: () => void }) => {
  const isWide = usesLandscapeLayout(useDeviceLayout())
  const app = useAppObjects()
  const section = useSection()
  const [explore] = useState(() => newExploreState(app))
  const [clipboardKey] = useState(() => new ClipboardKeyOffer(app.device))
  useEffect(() => {
    void explore.runMoodClassification()
    return explore.stop
  }, [explore])
  useSectionVisits({ onHidden: explore.leave, onEntered: () => beginSearch(explore) })
  useAppResumed(() => {
    if (section?.isShown ?? true) void clipboardKey.offer()
  })
  return (
    <FocusScope
      open
      label="explore_screen"
      className={styles.screen}
      onKey={onKeys({
        find: () => beginSearch(explore),
        back: explore.isListening ? () => explore.spoken.cancel() : undefined,
      })}
    >
      <header className={styles.header}>
        {close && <HeaderIconButton icon="back" tooltip={bilingual('Volver', 'Back')} onSelect={close} />}
        <MetallicTitle text="IA" fontSize={18} letterSpacing={1.8} />
        {!isWide && <CatalogOptimizingProgress explore={explore} />}
        <AiStateChip />
      </header>
      {isWide ? <SearchExplorePanel explore={explore} /> : <ExploreColumn explore={explore} />}
      <Listening explore={explore} />
    </FocusScope>
  )
})

/** Moves the focus to the search field and selects its text, so that typing replaces it. */
function beginSearch({ searchField }: ExploreState) {
  focusAfterFrame(searchField)
  afterFrame(() => (searchField.element as HTMLInputElement | null)?.select())
}

const newExploreState = (app: AppObjects) =>
  new ExploreState({
    lists: new HomeLists(app),
    search: app.device.search,
    region: exploreRegion(deviceLocale()),
  })

/** Progress of classifying films by mood. Part of the header, so that it moves no other content when it appears. */
const CatalogOptimizingProgress = observer(({ explore: { moods } }: { explore: ExploreState }) =>
  moods && moods.total > 0 ? (
    <div className={styles.optimizing} role="status">
      Optimizando tu catálogo inteligente...
      <ProgressLine value={moods.done / moods.total} thickness={2} />
    </div>
  ) : null,
)

const chipTexts: Record<GeminiUse, [label: string, tooltip: string]> = {
  active: ['IA ACTIVA', 'Gemini activo con tu clave'],
  resting: [restingTexts.label, restingTexts.reason],
  paused: ['IA PAUSADA', 'Gemini pausado; clave guardada en el dispositivo'],
  none: ['ACTIVA IA', 'Configurar clave API y modo Gemini'],
}

/** Shows whether searches use the user's key, and opens the settings for the key. */
const AiStateChip = observer(() => {
  const app = useAppObjects()
  const { use } = app.aiStatus
  const [label, tooltip] = chipTexts[use]
  return (
    <FocusTarget
      label="ai_state"
      className={styles.aiState}
      data-state={use}
      title={tooltip}
      onSelect={() => void showAiKeySetupSheet(app)}
    >
      {label}
    </FocusTarget>
  )
})

const Listening = observer(({ explore }: { explore: ExploreState }) => {
  const { spoken, heard, isListening } = explore
  if (spoken.phase === 'idle' && heard === undefined) return null
  return (
    <ListeningSheet
      listening={isListening}
      searching={!isListening}
      words={heard ?? spoken.words}
      status={isListening ? 'Te escucho...' : 'Buscando en tu catálogo...'}
      onCancel={() => spoken.cancel()}
      onFinish={() => spoken.finish()}
    />
  )
})

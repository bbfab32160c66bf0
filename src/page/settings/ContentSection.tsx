/*
 * Gathers the settings for what the catalog shows: the guide panel, the category filters and their
 * reset, and a note on title details. Two rows depend on the surroundings: the panel choice on the
 * device layout, the note on whether a metadata key exists. The panel choice is written to the
 * preferences directly, whereas the reset first asks and then goes through the catalog.
 */
import { observer } from 'mobx-react-lite'
import { CategoryFiltersSection } from '../library/groups/CategoryFiltersSection'
import { type GuidePanelMode, guidePanelMode, guidePanelModeKey } from '../live/guidePanelMode'
import { ChoiceChip } from '../ui/chips/chips'
import { AppDialog } from '../ui/dialogs'
import { openDialog, replaceSnackBar } from '../ui/routes'
import { SettingsSectionCard, SettingsSectionHeader } from '../ui/rows/SettingsCard'
import { SettingsRow } from '../ui/rows/SettingsRow'
import { type AppObjects, useAppObjects } from '../window/AppObjects'
import { useDeviceLayout } from '../window/layout'
import styles from './settings.module.css'
import { useHasMetadataKey } from './useHasMetadataKey'

/**
 * The chips appear in this order, and the text becomes the subtitle of the row while its mode is
 * selected. Every mode that guidePanelMode can return needs an entry, because the lookup in
 * GuidePanelRow relies on finding one.
 */
const modes: { mode: GuidePanelMode; label: string; text: string }[] = [
  { mode: 'auto', label: 'AUTO', text: 'Automático: EPG y, si no hay, Mis grupos' },
  { mode: 'epg', label: 'EPG', text: 'Mostrar siempre EPG en Live TV' },
  { mode: 'groups', label: 'GRUPOS', text: 'Mostrar siempre Mis grupos en Live TV' },
]

export const ContentSection = observer(() => {
  const { catalog } = useAppObjects()
  const { tvLayout, deviceClass } = useDeviceLayout()
  // The prefix test accepts every device class that begins with "tablet", but a TV layout rules
  // the panel out even then.
  const hasGuidePanel = !tvLayout && deviceClass.startsWith('tablet')
  const hasMetadataKey = useHasMetadataKey()
  return (
    <>
      <SettingsSectionHeader title="Contenido" />
      <SettingsSectionCard>
        {hasGuidePanel && <GuidePanelRow />}
        <CategoryFiltersSection />
        <SettingsRow
          icon="filterOutline"
          title="Resetear filtros de grupo"
          subtitle="Elimina todos los filtros de categorías aplicados en Live, Películas y Series"
          onSelect={() => void confirmResetGroupFilters(catalog)}
        />
        {!hasMetadataKey && (
          <SettingsRow
            icon="infoOutline"
            title="Sinopsis, tráilers y dónde ver cada título"
            subtitle="Llegan con una clave gratuita de TMDB: inicia la app con TELVANE_TMDB_KEY"
          />
        )}
      </SettingsSectionCard>
    </>
  )
})

/** Selects what the guide panel beside the channels shows. Only tablets have this panel. */
const GuidePanelRow = observer(() => {
  const { preferences } = useAppObjects()
  // The mode is derived from the preferences on each render. Pressing the chip of the current mode
  // writes nothing.
  const current = guidePanelMode(preferences)
  return (
    <div>
      <SettingsRow
        icon="list"
        title="Panel EPG en Live TV"
        subtitle={modes.find(({ mode }) => mode === current)!.text}
      />
      <div className={styles.modes}>
        {modes.map(({ mode, label }) => (
          <ChoiceChip
            key={mode}
            look="tinted"
            label={`guide_panel_${mode}`}
            selected={mode === current}
            onSelect={() => mode !== current && void preferences.set(guidePanelModeKey, mode)}
          >
            {label}
          </ChoiceChip>
        ))}
      </div>
    </div>
  )
})

/** Resets the group filters of all lists, after asking. */
async function confirmResetGroupFilters(catalog: AppObjects['catalog']) {
  const title = 'Resetear filtros'
  // The dialog resolves with the value given to close: true from "Eliminar", false from
  // "Cancelar". Any falsy result ends the reset before something is changed.
  const isMeant = await openDialog<boolean>(
    close => (
      <AppDialog
        title={title}
        message="¿Eliminar todos los filtros de categorías de Live, Películas y Series?"
        actions={[
          { label: 'Cancelar', onSelect: () => close(false) },
          { label: 'Eliminar', onSelect: () => close(true), primary: true },
        ]}
      />
    ),
    { label: title },
  )
  if (!isMeant) return
  // Each empty object replaces the filters of all providers at once. Include and exclude filters
  // are separate for the three sections, which makes six entries in a single update; a new section
  // with filters would have to be added here.
  await catalog.updateUserPreferences({
    liveGroupIncludeFiltersByProvider: {},
    liveGroupExcludeFiltersByProvider: {},
    moviesGroupIncludeFiltersByProvider: {},
    moviesGroupExcludeFiltersByProvider: {},
    seriesGroupIncludeFiltersByProvider: {},
    seriesGroupExcludeFiltersByProvider: {},
  })
  replaceSnackBar('Filtros de grupo eliminados en todas las secciones', { durationMs: 2000 })
}

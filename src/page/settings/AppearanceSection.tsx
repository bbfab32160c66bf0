/*
 * Lets the user pick a colour preset from chips and open the sheet for the language. Both values
 * live in the app's shared objects; the section reads them as an observer and passes changes back
 * to them, so the selected chip and the language subtitle follow the stored state.
 */
import { observer } from 'mobx-react-lite'
import { ChoiceChip } from '../ui/chips/chips'
import { SettingsSectionCard, SettingsSectionHeader } from '../ui/rows/SettingsCard'
import { SettingsRow } from '../ui/rows/SettingsRow'
import { useAppObjects } from '../window/AppObjects'
import { bilingual } from '../window/language'
import { colorPresets, palettes } from '../window/theme/presets'
import { automaticLanguage, openLanguageSheet } from './openLanguageSheet'
import styles from './settings.module.css'

export const AppearanceSection = observer(() => {
  const { colorPreset, locale } = useAppObjects()
  // An undefined locale means that no language has been chosen, so the subtitle then describes the
  // automatic one instead of naming a fixed choice.
  const language = locale.locale === undefined ? automaticLanguage() : languageName(locale.locale)
  return (
    <>
      <SettingsSectionHeader title={bilingual('Tema', 'Theme')} />
      <SettingsSectionCard>
        <div>
          <SettingsRow
            icon="palette"
            title="Color de la app"
            subtitle="Personaliza el estilo visual de la app"
          />
          <div className={styles.chips}>
            {colorPresets.map(preset => (
              <ChoiceChip
                key={preset}
                look="tinted"
                label={`preset_${preset}`}
                selected={preset === colorPreset.preset}
                onSelect={() => void colorPreset.setColorPreset(preset)}
              >
                <i className={styles.swatch} style={{ background: palettes[preset].accent }} />
                {palettes[preset].label}
              </ChoiceChip>
            ))}
          </div>
        </div>
        <SettingsRow
          icon="language"
          title={bilingual('Idioma', 'Language')}
          subtitle={language}
          onSelect={() => openLanguageSheet(locale)}
        />
      </SettingsSectionCard>
    </>
  )
})

/**
 * Knows two names and tests only the beginning: "en" and "en-US" give English, while every other
 * locale, "es" as well as "fr", gives Español. A further language needs its own case here.
 */
const languageName = (locale: string) => (locale.startsWith('en') ? 'English' : 'Español')

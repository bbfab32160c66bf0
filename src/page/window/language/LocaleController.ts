import { makeAutoObservable, observable } from 'mobx'
import { type Preferences, textPreference } from '../../../core/preferences'

export type AppLanguage = 'es' | 'en'

const localeKey = 'app_locale'

/** The first of the wanted languages that the program speaks. */
export function resolveLanguage(wanted: readonly string[]): AppLanguage {
  for (const locale of wanted) {
    const language = currentLanguageCode(locale)
    if (language === 'es' || language === 'en') return language
  }
  return 'en'
}

/** Without country, and with outdated codes replaced by today's. */
function currentLanguageCode(locale: string): string {
  try {
    return new Intl.Locale(locale).language
  } catch {
    return locale
  }
}

const deviceLocales = () => (typeof navigator === 'undefined' ? [] : navigator.languages)

const language = observable.box<AppLanguage>(resolveLanguage(deviceLocales()))

export const appLanguage = (): AppLanguage => language.get()

/** The text in the language of the interface. Observers that use it follow a change at once. */
export const bilingual = (spanish: string, english: string): string =>
  language.get() === 'es' ? spanish : english

/** A whole number with its thousands set apart as the language does it. */
export const formatCount = (count: number): string =>
  new Intl.NumberFormat(language.get(), { useGrouping: 'always', maximumFractionDigits: 0 }).format(count)

/** Keeps the language that the viewer has pinned; without one the device's language counts. */
export class LocaleController {
  locale: string | undefined = undefined

  constructor(
    private readonly preferences: Preferences,
    private readonly localesOfDevice: () => readonly string[] = deviceLocales,
  ) {
    makeAutoObservable<this, 'preferences' | 'localesOfDevice'>(this, {
      preferences: false,
      localesOfDevice: false,
    })
    this.apply(undefined)
  }

  load() {
    this.apply(textPreference(this.preferences, localeKey))
  }

  async setAppLocale(locale: string) {
    const code = currentLanguageCode(locale)
    this.apply(code)
    await this.preferences.set(localeKey, code)
  }

  async clearAppLocale() {
    this.apply(undefined)
    await this.preferences.remove(localeKey)
  }

  private apply(locale: string | undefined) {
    this.locale = locale
    const current = resolveLanguage(locale === undefined ? this.localesOfDevice() : [locale])
    language.set(current)
    if (typeof document !== 'undefined') document.documentElement.lang = current
  }
}

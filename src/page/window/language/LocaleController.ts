import { makeAutoObservable, observable } from 'mobx'
import { type Preferences, textPreference } from '../../../core/preferences'

export type AppLanguage = 'es' | 'en'

const localeKey = 'app_locale'

/** The first of the preferred languages that the player supports, or else English. */
export function resolveLanguage(wanted: readonly string[]): AppLanguage {
  for (const locale of wanted) {
    const language = currentLanguageCode(locale)
    if (language === 'es' || language === 'en') return language
  }
  return 'en'
}

/** The locale's language code without the country. Outdated codes are replaced by current ones. */
function currentLanguageCode(locale: string): string {
  try {
    return new Intl.Locale(locale).language
  } catch {
    return locale
  }
}

const browserLocales = () => (typeof navigator === 'undefined' ? [] : navigator.languages)

/** The locale set for the device in TELVANE_LOCALE. */
let chosenLocale: string | undefined

/** The device's locale: "es-ES", or only "es" if no country is set. */
export const deviceLocale = (): string => chosenLocale ?? browserLocales()[0] ?? 'en-US'

const language = observable.box<AppLanguage>(resolveLanguage(browserLocales()))

export const appLanguage = (): AppLanguage => language.get()

/** The text in the language of the interface. Observers update as soon as the language changes. */
export const bilingual = (spanish: string, english: string): string =>
  language.get() === 'es' ? spanish : english

/** A whole number with the thousands separators of the language. */
export const formatCount = (count: number): string =>
  new Intl.NumberFormat(language.get(), { useGrouping: 'always', maximumFractionDigits: 0 }).format(count)

/** Stores the language selected by the viewer. By default, the device's language is used. */
export class LocaleController {
  locale: string | undefined = undefined

  readonly #preferences: Preferences
  readonly #localesOfBrowser: () => readonly string[]

  constructor(preferences: Preferences, localesOfBrowser: () => readonly string[] = browserLocales) {
    this.#preferences = preferences
    this.#localesOfBrowser = localesOfBrowser
    makeAutoObservable(this)
    this.apply(undefined)
  }

  /** The device's locale or, if another language is selected in the settings, that language without a country. */
  get preferred(): string {
    const selected = this.locale ?? ''
    return deviceLocale().startsWith(selected) ? deviceLocale() : selected
  }

  load() {
    this.apply(textPreference(this.#preferences, localeKey))
  }

  /** Sets the locale from TELVANE_LOCALE, which overrides the browser's languages; undefined if there is none. */
  setDeviceLocale(locale: string | undefined) {
    chosenLocale = locale
    this.apply(this.locale)
  }

  async setAppLocale(locale: string) {
    const code = currentLanguageCode(locale)
    this.apply(code)
    await this.#preferences.set(localeKey, code)
  }

  async clearAppLocale() {
    this.apply(undefined)
    await this.#preferences.remove(localeKey)
  }

  private apply(locale: string | undefined) {
    this.locale = locale
    const wanted = locale ?? chosenLocale
    const current = resolveLanguage(wanted === undefined ? this.#localesOfBrowser() : [wanted])
    language.set(current)
    if (typeof document !== 'undefined') document.documentElement.lang = current
  }
}

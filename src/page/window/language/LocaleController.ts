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

const browserLocales = () => (typeof navigator === 'undefined' ? [] : navigator.languages)

/** Set for the player by whoever started the device. */
let chosenLocale: string | undefined

/** Language and country of the device, as in "es-ES". */
export const deviceLocale = (): string => chosenLocale ?? browserLocales()[0] ?? 'en-US'

const language = observable.box<AppLanguage>(resolveLanguage(browserLocales()))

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

  readonly #preferences: Preferences
  readonly #localesOfBrowser: () => readonly string[]

  constructor(preferences: Preferences, localesOfBrowser: () => readonly string[] = browserLocales) {
    this.#preferences = preferences
    this.#localesOfBrowser = localesOfBrowser
    makeAutoObservable(this)
    this.apply(undefined)
  }

  load() {
    this.apply(textPreference(this.#preferences, localeKey))
  }

  /** A browser that somebody opened by hand knows only its own languages. */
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

import { bilingual } from '../window/language'

/** "Español" for "spa", as films name the languages of their tracks; whatever else stands there stays. */
export function languageByName(text: string): string {
  const code = text.trim()
  if (!/^[a-z]{2,3}(-[a-z\d]+)?$/i.test(code)) return text
  const names = new Intl.DisplayNames(bilingual('es', 'en'), { type: 'language', fallback: 'none' })
  const name = names.of(code)
  return name ? name[0]!.toUpperCase() + name.slice(1) : text
}

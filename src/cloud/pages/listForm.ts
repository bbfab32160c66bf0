/*
 * Builds the form for typing a provider's list and reads it back when it is submitted. `typedList`
 * turns the submitted fields into a `TypedList`, `missingIn` checks that, and `listForm` writes
 * the same values into the HTML again, so that a refused form comes back filled in. The field
 * names are the link between these steps: they are the names of the inputs, the keys of
 * `TypedList` and the keys of the labels in `texts`.
 */
import { escaped } from './frame'
import type { Language } from './server'

/** A TV provider's list as typed into the form. */
export interface TypedList {
  isM3u: boolean
  name: string
  m3uUrl: string
  server: string
  user: string
  password: string
}

const texts = {
  es: {
    m3u: 'Lista M3U',
    xtream: 'Cuenta Xtream',
    name: 'Nombre de la lista (opcional)',
    m3uUrl: 'Dirección de la lista',
    server: 'Servidor',
    user: 'Usuario',
    password: 'Contraseña',
    send: 'Enviar',
    missing: 'Falta: ',
  },
  en: {
    m3u: 'M3U list',
    xtream: 'Xtream account',
    name: 'Name of the list (optional)',
    m3uUrl: 'Address of the list',
    server: 'Server',
    user: 'User name',
    password: 'Password',
    send: 'Send',
    missing: 'Missing: ',
  },
}

const neededOf = ({ isM3u }: TypedList) =>
  isM3u ? (['m3uUrl'] as const) : (['server', 'user', 'password'] as const)

export function typedList(fields: URLSearchParams): TypedList {
  // An absent field becomes an empty string, so it is treated like one left blank. Passwords are
  // trimmed too.
  const text = (name: string) => (fields.get(name) ?? '').trim()
  // Any type other than "xtream" counts as M3U, including none at all, so a first visit starts
  // with the M3U form chosen.
  return {
    isM3u: text('type') !== 'xtream',
    name: text('name'),
    m3uUrl: text('m3uUrl'),
    server: text('server'),
    user: text('user'),
    password: text('password'),
  }
}

/** Message naming the missing fields, for browsers without form validation. */
export function missingIn(list: TypedList, language: Language): string | undefined {
  // Checks just the fields of the chosen kind. An Xtream list with a server but nothing else gives
  // "Missing: User name, Password" in English. The name is optional and isn't reported.
  const missing = neededOf(list).filter(name => !list[name])
  return missing.length
    ? texts[language].missing + missing.map(name => texts[language][name]).join(', ')
    : undefined
}

/**
 * Switches between the forms without a script: the `~` selectors react to the checked radio
 * button. They match later siblings only, so the radio buttons must come before `.kinds` and
 * `.forms` in the HTML. The buttons are transparent instead of removed, so that the keyboard can
 * still reach them.
 */
const kinds = `<style>
  .kind { position: absolute; opacity: 0 }
  .kinds { display: flex; margin: 20px 0 4px }
  .kinds label { flex: 1; margin: 0; padding: 12px 8px; border: 1px solid rgba(255, 255, 255, 0.12); border-radius: 12px;
    color: #fff; font-size: 15px; text-align: center; cursor: pointer }
  .kinds label + label { margin-left: 8px }
  #m3u:checked ~ .kinds [for=m3u], #xtream:checked ~ .kinds [for=xtream] { border-color: #d8b968; color: #d8b968 }
  #m3u:focus-visible ~ .kinds [for=m3u], #xtream:focus-visible ~ .kinds [for=xtream] { outline: 2px solid #f5f0e6 }
  /* Both forms share one place, so that nothing moves when the user switches between them. */
  .forms { display: grid }
  .forms form { grid-area: 1 / 1 }
  #m3u:checked ~ .forms .xtream, #xtream:checked ~ .forms .m3u { visibility: hidden }
</style>`

/**
 * One form for each kind of list, so that the browser itself reports missing fields. `hidden` is sent along with the
 * typed values. `first` is HTML for the top of each form. The forms use POST, so that no URL contains a user name or
 * password.
 */
export function listForm(
  language: Language,
  action: string,
  hidden: Record<string, string>,
  typed: TypedList,
  first = '',
) {
  const told = texts[language]
  // Values are escaped, but names are inserted as they are, and so is `action` below. Callers must
  // pass fixed text for those.
  const carried = Object.entries(hidden)
    .map(([name, value]) => `<input type="hidden" name="${name}" value="${escaped(value)}">`)
    .join('')
  // The id starts with the kind because both forms have a field called `name`: "m3u-name" and
  // "xtream-name" keep each label with its own input.
  const field = (kind: string, name: keyof typeof told & keyof TypedList, attributes: string) => `
    <label for="${kind}-${name}">${told[name]}</label>
    <input id="${kind}-${name}" name="${name}" value="${escaped(String(typed[name]))}" maxlength="2000"
      autocomplete="off" autocapitalize="none" spellcheck="false" ${attributes}>`
  // The radio buttons are outside the forms and aren't submitted, so the hidden `type` field tells
  // `typedList` which form was sent. The class is what the style uses to hide the other form.
  const form = (kind: string, content: string) => `
    <form class="${kind}" method="post" action="${action}">
      ${carried}<input type="hidden" name="type" value="${kind}">${first}${content}
      ${field(kind, 'name', '')}
      <button>${told.send}</button>
    </form>`
  const radio = (kind: string, isChosen: boolean) =>
    `<input class="kind" type="radio" name="kind" id="${kind}" ${isChosen ? 'checked' : ''}>`
  return `${kinds}
    ${radio('m3u', typed.isM3u)}${radio('xtream', !typed.isM3u)}
    <div class="kinds"><label for="m3u">${told.m3u}</label><label for="xtream">${told.xtream}</label></div>
    <div class="forms">${form('m3u', field('m3u', 'm3uUrl', 'inputmode="url" placeholder="http://" required'))}
    ${form(
      'xtream',
      field('xtream', 'server', 'inputmode="url" placeholder="http://" required') +
        field('xtream', 'user', 'required') +
        field('xtream', 'password', 'type="password" required'),
    )}</div>`
}

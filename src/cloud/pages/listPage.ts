/*
 * Serves one address for all steps of sending a list. Without a code it asks for one; with a code
 * it looks up the session and shows the list form; with a complete list it writes the list into
 * the session, where the player finds it. Refusals from the lookup and from the update end in the
 * same place, `askForCode`, which shows the message with the matching HTTP status. No state is
 * kept here between requests: the code and the form's token travel in hidden fields.
 */
import { isCloudError } from '../../core/account/cloudError'
import type { Fields } from '../../core/account/documents'
import { listTransfer, transferCodeLength, typedTransferCode } from '../../core/account/transferCodes'
import { newToken } from '../accounts/tokens'
import { escaped, framed } from './frame'
import type { LinkService } from './LinkService'
import { listForm, missingIn, type TypedList, typedList } from './listForm'
import type { Page, PageRequest } from './server'

const texts = {
  es: {
    title: 'Añade una lista a tu TV',
    code: 'Código que muestra tu TV',
    go: 'Continuar',
    for: 'Para la TV que muestra',
    sent: 'Lista enviada',
    next: 'Mira tu TV: la recibe en unos segundos. Si no, abre allí otra vez «Añadir lista desde móvil».',
    correct: 'Corregir la lista y enviarla con otro código',
    'not-found': 'Ninguna TV muestra este código. Compruébalo y escríbelo otra vez.',
    'failed-precondition':
      'Este código ya se ha usado. Si acabas de enviar la lista, mira tu TV: ya le ha llegado.',
    'deadline-exceeded': 'El código ha expirado. Abre otra vez «Añadir lista desde móvil» en tu TV.',
    'too-many-requests': 'Demasiados intentos. Espera diez minutos.',
  },
  en: {
    title: 'Add a list to your TV',
    code: 'Code that your TV shows',
    go: 'Continue',
    for: 'For the TV that shows',
    sent: 'List sent',
    next: 'Look at your TV: it gets the list within seconds. If not, open “Añadir lista desde móvil” there again.',
    correct: 'Correct the list and send it with another code',
    'not-found': 'No TV shows this code. Check it and type it again.',
    'failed-precondition':
      'This code was used already. If you have just sent the list, look at your TV: it is there.',
    'deadline-exceeded': 'The code has expired. Open “Añadir lista desde móvil” on your TV again.',
    'too-many-requests': 'Too many attempts. Wait ten minutes.',
  },
}

/**
 * The keys are codes of cloud errors and also keys of `texts`, so one code selects both the
 * message and the status. An error whose code isn't listed here isn't shown as a refusal.
 */
const statuses = {
  'not-found': 404,
  'failed-precondition': 409,
  'deadline-exceeded': 410,
  'too-many-requests': 429,
}
type Refusal = keyof typeof statuses

/**
 * The page where users send a list to a player, usually a TV, by the code that it shows. They type or scan the code,
 * and needn't sign in.
 */
export function listPage(service: LinkService) {
  return async ({ fields, isForm, language, clientAddress }: PageRequest): Promise<Page> => {
    const told = texts[language]
    const code = typedTransferCode(fields.get('code') ?? '')
    // Identifies this form, so that sending it again after a lost response can be confirmed
    // instead of refused. An empty value is replaced as well as an absent one.
    const form = fields.get('form') || newToken()
    // Attempts are counted by client address, so both the lookup and the update below must go
    // through this object.
    const documents = service.codesFrom(clientAddress, form)
    const path = `${listTransfer.collection}/${code}`
    const page = (content: string, status?: number) => ({
      status,
      html: framed(language, told.title, content),
    })
    // The extra character leaves room for the dot that the page shows in the middle, as in
    // "ABC·234". The field starts empty, even after a refusal, so the refused code isn't sent
    // again by accident.
    const codeField = `
      <label>${told.code}
        <input name="code" required minlength="${transferCodeLength}" maxlength="${transferCodeLength + 1}"
          autocomplete="off" autocapitalize="characters" spellcheck="false" autofocus
          style="margin-top:6px;color:#fff;font-size:28px;letter-spacing:.2em;text-align:center;text-transform:uppercase">
      </label>`
    const typed = typedList(fields)
    // The form that asks for the code has no `type` field and isn't sent with POST, so this is
    // true just for a submitted list form.
    const isTyped = isForm && fields.has('type')
    /** The typed list, to be corrected and sent with another code. */
    const listAgain = () => listForm(language, '/vincular', { form: newToken() }, typed, codeField)
    // After a refusal, a list that was already typed is kept in the form. Otherwise a short form
    // asks for the code alone; it uses GET, so the result is an address with the code, like the
    // one a scanned code opens.
    const askForCode = (refusal?: Refusal) =>
      page(
        `${refusal ? alert(told[refusal]) : ''}
        ${isTyped ? listAgain() : `<form action="/vincular">${codeField}<button>${told.go}</button></form>`}`,
        refusal && statuses[refusal],
      )
    const askForList = (problem?: string) =>
      page(
        `${problem ? alert(escaped(problem)) : ''}
        <p>${told.for} <b>${code.slice(0, 3)}·${code.slice(3)}</b></p>
        ${listForm(language, '/vincular', { code, form }, typed)}`,
        problem ? 400 : undefined,
      )

    if (!code) return askForCode()
    try {
      // On a first visit the fields are all missing too. The message is therefore shown further
      // down only if `type` was sent.
      const problem = missingIn(typed, language)
      if (isTyped && !problem) {
        // Updates without reading first: the service itself decides whether the code still counts,
        // and its error leads to the refusal below. The form's token can only help here, since a
        // lookup would already report a repeated sending as used.
        await documents.update(path, { status: listTransfer.completed, ...transferred(typed) })
        const correct = `<details><summary>${told.correct}</summary>${listAgain()}</details>`
        return { html: framed(language, told.sent, `<p>${told.next}</p>${correct}`) }
      }
      // A code of the wrong length can't belong to a session, so it is reported as not found
      // without a lookup.
      const known = code.length === transferCodeLength ? await documents.read(path) : null
      const refusal = refusalOf(known)
      return refusal ? askForCode(refusal) : askForList(fields.has('type') ? problem : undefined)
    } catch (error) {
      // `hasOwn` ignores inherited names such as "toString", so the cast is correct. Other errors
      // go on to the server, which logs them and answers with 500.
      if (isCloudError(error) && Object.hasOwn(statuses, error.code)) return askForCode(error.code as Refusal)
      throw error
    }
  }
}

/**
 * Inserts the text as HTML, so callers must escape whatever isn't fixed text.
 */
const alert = (text: string) => `<p role="alert">${text}</p>`

/**
 * Accepts only a waiting session. Any other status except "expired", such as that of a completed
 * session, is reported as used.
 */
function refusalOf(known: Fields | null): Refusal | undefined {
  if (!known) return 'not-found'
  if (known.status === 'expired') return 'deadline-exceeded'
  return known.status === 'waiting' ? undefined : 'failed-precondition'
}

/**
 * The names on the right are those of the session's document, and differ from the ones `addList`
 * stores in an account, such as `xtreamBaseUrl`. A name left blank is sent as an empty string.
 */
function transferred({ isM3u, name: providerName, m3uUrl, server, user, password }: TypedList): Fields {
  if (isM3u) return { providerType: 'm3u', providerName, m3uUrl }
  return { providerType: 'xtream', providerName, baseUrl: server, username: user, password }
}

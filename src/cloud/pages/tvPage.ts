import { isCloudError } from '../../core/account/cloudError'
import type { Fields } from '../../core/account/documents'
import { qrOutline } from '../../core/qrCode'
import { hashOfToken } from '../accounts/tokens'
import { escaped, framed } from './frame'
import type { LinkService } from './LinkService'
import { listForm, missingIn, type TypedList, typedList } from './listForm'
import type { Page, PageRequest } from './server'

const texts = {
  es: {
    title: 'Vincula esta TV',
    open: 'En tu móvil, abre Telvane Quor, ve a <b>Ajustes › Vincular Smart TV</b> y escanea el código o escríbelo.',
    linked: 'TV vinculada',
    isLinked: 'Ya está conectada a tu cuenta.',
    goOn: 'Añadir una lista',
    add: 'Puedes añadir aquí una lista a tu cuenta, o cerrar esta página.',
    added: 'Lista guardada. Llegará a tu reproductor la próxima vez que lo abras.',
    busy: 'Desde tu red se han pedido demasiados códigos. Esta página lo intenta de nuevo cada minuto.',
  },
  en: {
    title: 'Link this TV',
    open: 'On your phone, open Telvane Quor, go to <b>Ajustes › Vincular Smart TV</b> and scan the code or type it.',
    linked: 'TV linked',
    isLinked: 'It is connected to your account.',
    goOn: 'Add a list',
    add: 'You can add a list to your account here, or close this page.',
    added: 'List saved. It comes to your player the next time you open it.',
    busy: 'Too many codes were asked for from your network. This page tries again every minute.',
  },
}

const style = `<style>
  main { max-width: 860px }
  .link { display: flex; flex-wrap: wrap; align-items: center; justify-content: center; margin: -14px -22px }
  .link > * { margin: 14px 22px }
  .link > div { flex: 1 1 300px }
  .link svg { width: 300px; max-width: 52vh; border-radius: 16px; background: #fff }
  /* An iframe is transparent only if its colour scheme matches that of the page inside it. */
  iframe { position: fixed; top: 0; left: 0; width: 100%; height: 100%; border: 0; color-scheme: light }
  .code { margin: 20px 0 0; color: #fff; font-size: 56px; font-weight: 800; letter-spacing: .08em; white-space: nowrap }
</style>`

/** The page reloads this often, to recover from a lost connection and to replace an expired code. */
const lookAgainSeconds = 60
/** Errors when too many codes were requested from one address, which many televisions may share. */
const tooMany = ['too-many-requests', 'resource-exhausted']

/** The page for a television's browser: a code to confirm in the player, then a form for adding a list. */
export function tvPage(service: LinkService) {
  const { tvLinks } = service
  return async ({ fields, isForm, language, clientAddress }: PageRequest): Promise<Page> => {
    const told = texts[language]
    const scanned = !isForm && fields.get('code')
    // The QR code was scanned with the phone's camera app instead of the player, so the page explains what to do.
    if (scanned) return { html: framed(language, told.title, `<p>${told.open}</p>${codeText(scanned)}`) }

    let page = fields.get('page') ?? ''
    const link = await tvLinks.find(page)
    if (link?.account) {
      const typed = typedList(fields)
      const problem = isForm ? missingIn(typed, language) : undefined
      if (isForm && !problem) {
        await addList(service, link.account, page, typed)
        return { html: '', redirect: `/tv?page=${encodeURIComponent(page)}&added=1` }
      }
      const form = listForm(language, '/tv', { page }, typed)
      const message = problem
        ? `<p role="alert">${escaped(problem)}</p>`
        : `<p>${fields.has('added') ? told.added : told.add}</p>`
      return { status: problem ? 400 : undefined, html: framed(language, told.linked, message + form) }
    }

    const lookAgain = (address: string) =>
      `<meta http-equiv="refresh" content="${lookAgainSeconds};url=${escaped(address)}">`
    try {
      if (!link) page = await tvLinks.start(service.codesFrom(clientAddress))
    } catch (error) {
      if (!isCloudError(error) || !tooMany.includes(error.code)) throw error
      const busy = `<p role="alert">${told.busy}</p>`
      return { status: 429, html: framed(language, told.title, busy, lookAgain('/tv')) }
    }
    const code = page.split('.')[0]!
    const { size, path } = qrOutline(`${await service.pagesAddress()}/tv?code=${code}`)
    const content = `
      <div class="link">
        <svg viewBox="-3 -3 ${size + 6} ${size + 6}" shape-rendering="crispEdges"><path d="${path}"/></svg>
        <div><p>${told.open}</p>${codeText(code)}</div>
      </div>
      <iframe src="${newsPath}?page=${escaped(page)}" loading="lazy"></iframe>`
    return { html: framed(language, told.title, content, style + lookAgain(`/tv?page=${page}`)) }
  }
}

export const newsPath = '/tv/news'
/** Short enough to respond before proxies and browsers time out. */
const answerWithinMs = 20_000

/**
 * A transparent page in an iframe that covers the whole of `tvPage`. Uses long polling, so that the television shows
 * the confirmation immediately, without a script: the server responds as soon as the code is confirmed. If that takes
 * more than 20 seconds, the request ends and the page sends it again.
 */
export function tvNews({ tvLinks }: LinkService) {
  return async ({ fields, language }: PageRequest): Promise<Page> => {
    const told = texts[language]
    const page = fields.get('page') ?? ''
    await tvLinks.change(page, answerWithinMs)
    const link = await tvLinks.find(page)
    if (link?.account) {
      const way = `<a href="/tv?page=${escaped(page)}" target="_top" autofocus>${told.goOn}</a>`
      return { html: framed(language, told.linked, `<p>${told.isLinked}</p>${way}`) }
    }
    const next = link && `<meta http-equiv="refresh" content="0;url=${newsPath}?page=${escaped(page)}">`
    return { html: `<!doctype html><title>…</title>${next ?? ''}` }
  }
}

const codeText = (code: string) => `<p class="code">${escaped(`${code.slice(0, 3)}·${code.slice(3, 6)}`)}</p>`

/** Adds the list to the user's account. The first of their devices that checks for new lists imports it. */
function addList(service: LinkService, uid: string, page: string, list: TypedList) {
  const { isM3u, name, m3uUrl, server, user, password } = list
  const source: Fields = isM3u
    ? { type: 'm3u', m3uUrl }
    : { type: 'xtream', xtreamBaseUrl: server, xtreamUser: user, xtreamPassword: password }
  const fields = { localId: null, ...(name && { name }), ...source }
  // The same form always gives the same id, so sending it again doesn't add the list twice, unless a player has already
  // imported it.
  const id = hashOfToken(JSON.stringify([page, list]))
  return service.addDocument(`users/${uid}/providers/web-${id}`, fields)
}

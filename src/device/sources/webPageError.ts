import { ImportError } from '../../core/sources/importProblems'

/**
 * The error for a web page that arrives from this address instead of a list or login. An internet provider can replace
 * a blocked server's answer with its own page, but not over https: then, the page comes from the server itself.
 */
export const webPageError = (url: string) =>
  new ImportError(/^https:/i.test(url) ? 'noList' : 'blocked', 'The response is a web page')

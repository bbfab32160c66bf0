const mask = '***'

/** Query parameters that give access to an account or a service. */
const secretValues = /([?&](?:username|password|user|pass|token|access_token|key|api_key)=)[^&#\s"'<>]*/gi

const address = /\b([a-z][a-z\d+.-]*:\\?\/\\?\/)([^\s"'<>]+)/gi

/**
 * Hides the accounts in one address, or in all addresses in a longer message. Apply it to everything that is logged or
 * shown. Accounts may come before the host, in the query, or in the path ("/live/USER/PASSWORD/12.ts").
 */
export function maskUrlCredentials(text: string): string {
  return text
    .replace(address, (_whole, scheme: string, rest: string) => scheme + maskRest(rest))
    .replace(secretValues, `$1${mask}`)
}

function maskRest(rest: string) {
  const pathStart = rest.search(/[/\\?#]/)
  const authority = pathStart < 0 ? rest : rest.slice(0, pathStart)
  const path = pathStart < 0 ? '' : rest.slice(pathStart)
  const host = authority.slice(authority.lastIndexOf('@') + 1)
  return (host === authority ? host : `${mask}@${host}`) + maskPath(path)
}

/** Masks the account in a path. Slashes may be escaped, as in some servers' JSON. */
function maskPath(path: string) {
  const maskFolders = (_whole: string, kind: string, account: string) =>
    kind + account.replace(/[^\\/]+/g, mask)
  return (
    path
      .replace(/^((?:\\?\/)+(?:live|movie|series))((?:\\?\/[^\\/?#]+){1,2})/i, maskFolders)
      .replace(/(\\?\/(?:live|movie|series))((?:\\?\/[^\\/?#]+){2})(?=\\?\/\d)/i, maskFolders)
      // "/USER/PASSWORD/12.mkv", but not "/posters/live/12.jpg".
      .replace(/^\/[^/?#]+\/[^/?#]+(?=\/\d+(?![\w/]|\.(?:gif|jpe?g|png|svg|webp)\b))/i, `/${mask}/${mask}`)
  )
}

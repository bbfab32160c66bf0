/*
 * Guesses from the look of a copied text which empty field it belongs in: the address of an M3U
 * list, or else the server, user and password of an account, tried in that order.
 */
import type { ProviderFields } from './providerFields'

const longestCredential = 64

function looksLikePlaylistUrl(text: string): boolean {
  const lower = text.toLowerCase()
  // Without a scheme, 'tv.example.com' passes because of its '.com', but 'tv.example' doesn't.
  return /^https?:\/\//.test(lower) || lower.includes('.com') || lower.includes('/get.php')
}

const looksLikeCredential = (text: string): boolean =>
  !text.includes(' ') && !looksLikePlaylistUrl(text) && text.length <= longestCredential

/** The empty field to paste a copied text into, and the field's name for the message to the user. */
export function pasteTarget(
  text: string,
  fields: ProviderFields,
): { field: keyof ProviderFields; name: string } | undefined {
  const { isM3u, m3uUrl, server, user, password } = fields
  if (isM3u) {
    return !m3uUrl.trim() && looksLikePlaylistUrl(text) ? { field: 'm3uUrl', name: 'url' } : undefined
  }
  if (!server.trim() && looksLikePlaylistUrl(text)) return { field: 'server', name: 'servidor' }
  if (!user.trim() && looksLikeCredential(text)) return { field: 'user', name: 'usuario' }
  // Takes whatever the fields above turned down, even an address once the server is filled.
  return password === '' ? { field: 'password', name: 'contrasena' } : undefined
}

import type { IdentityProvider } from './accounts/identity'

/** The identity provider configured in the environment; undefined if no OAuth client id is set. */
export function identityProviderOf(env: Record<string, string | undefined>): IdentityProvider | undefined {
  const { TELVANE_GOOGLE_CLIENT: client, TELVANE_GOOGLE_ISSUER: issuer = 'https://accounts.google.com' } = env
  return client ? { issuer, client } : undefined
}

import { createHash, randomBytes } from 'node:crypto'
import { http } from '../platform/http'
import { openRedirect } from './redirect'

export interface GoogleClient {
  client: string
  /** Some kinds of OAuth client must send a secret, although it protects nothing in an installed program. */
  secret?: string
  /** The OpenID Connect service, as in "https://accounts.google.com". */
  issuer: string
}

/** The OAuth client set in the environment. Undefined if there is none: Google sign-in isn't available then. */
export function googleClientOf(env: Record<string, string | undefined>): GoogleClient | undefined {
  const { TELVANE_GOOGLE_CLIENT: client, TELVANE_GOOGLE_SECRET: secret } = env
  const { TELVANE_GOOGLE_ISSUER: issuer = 'https://accounts.google.com' } = env
  return client ? { client, secret, issuer } : undefined
}

/**
 * Lets the user pick an account in a browser window and returns its ID token; null if the user cancelled. The provider
 * redirects the browser to a port on this machine, which is only open during the sign-in.
 */
export async function pickGoogleAccount(
  { client, secret, issuer }: GoogleClient,
  showPicker: (address: string) => Promise<void>,
): Promise<string | null> {
  const provider = await ask<{ authorization_endpoint: string; token_endpoint: string }>(
    `${issuer}/.well-known/openid-configuration`,
  )
  const state = randomToken()
  const verifier = randomToken()
  const redirect = await openRedirect(state)
  try {
    const picker = new URL(provider.authorization_endpoint)
    const request = {
      client_id: client,
      redirect_uri: redirect.address,
      response_type: 'code',
      scope: 'openid email',
      state,
      code_challenge: createHash('sha256').update(verifier).digest('base64url'),
      code_challenge_method: 'S256',
      prompt: 'select_account',
    }
    for (const [name, value] of Object.entries(request)) picker.searchParams.set(name, value)

    const closed = showPicker(picker.href).then(() => new URLSearchParams({ error: 'access_denied' }))
    const answer = await Promise.race([redirect.answer, closed])
    const code = answer.get('code')
    if (answer.get('error') === 'access_denied') return null
    if (!code) throw new Error(`sign_in_failed: ${answer.get('error')}`)

    const tokens = await ask<{ id_token: string }>(provider.token_endpoint, {
      grant_type: 'authorization_code',
      code,
      code_verifier: verifier,
      client_id: client,
      redirect_uri: redirect.address,
      ...(secret && { client_secret: secret }),
    })
    return tokens.id_token
  } finally {
    redirect.close()
  }
}

const randomToken = () => randomBytes(32).toString('base64url')

async function ask<Answer>(url: string, form?: Record<string, string>): Promise<Answer> {
  const post = form && {
    method: 'POST' as const,
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams(form).toString(),
  }
  const response = await http({ url, timeoutMs: 20_000, maxBytes: 1024 * 1024, ...post }).catch(cause => {
    throw new Error(`network error: ${cause.message}`, { cause })
  })
  const answer = (await response.json()) as Answer & { error?: string }
  if (response.status !== 200) throw new Error(`sign_in_failed: ${response.status} ${answer.error}`)
  return answer
}

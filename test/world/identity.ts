/*
 * Plays the identity provider of a sign-in: the account page creates a code per person, the token
 * endpoint exchanges a code for an access token and a signed ID token, and the user-info endpoint
 * accepts that access token. These calls must come in this order, while the configuration and keys
 * can be read at any time. The maps and the key pair belong to one service, so a code or token
 * from one instance means nothing to another.
 */
import { createHash, generateKeyPairSync, type KeyObject, randomUUID, sign } from 'node:crypto'
import { type Call, json, type Reply, type Service } from './server'

export const identityClient = 'telvane-quor-test'

/** The people in the account picker. */
const people = [
  { sub: '1001', name: 'Eva Marín', email: 'eva@example.com' },
  { sub: '1002', name: 'Hugo Sanz', email: 'hugo@example.com' },
]
type Person = (typeof people)[number]

/**
 * What the authorise request said, kept under the code until the token request has to match it.
 */
interface Grant {
  person: Person
  redirect: string | null
  challenge: string | null
  nonce: string | null
}

/**
 * An OpenID Connect service whose page lets anyone choose one of its accounts. Supports the authorisation code flow
 * with PKCE; its endpoints are listed in `/identity/.well-known/openid-configuration`.
 */
export function identityService(): Service {
  const grants = new Map<string, Grant>()
  const sessions = new Map<string, Person>()
  let keys: { publicKey: KeyObject; privateKey: KeyObject } | undefined
  const signingKeys = () => {
    // Created on first use, because generating an RSA key takes time. `token` and `keys` must
    // share the pair, or clients couldn't verify the signature.
    keys ??= generateKeyPairSync('rsa', { modulusLength: 2048 })
    return keys
  }

  const token = ({ body, origin }: Call): Reply => {
    const form = new URLSearchParams(body)
    const grant = grants.get(form.get('code') ?? '')
    // Removed before the checks, so a code can be tried once, even if that attempt fails.
    grants.delete(form.get('code') ?? '')
    // The challenge that this verifier should have produced: its SHA-256 hash in base64url, the
    // method `S256` in the configuration.
    const verifier = createHash('sha256')
      .update(form.get('code_verifier') ?? '')
      .digest('base64url')
    if (
      !grant ||
      grant.redirect !== form.get('redirect_uri') ||
      form.get('client_id') !== identityClient ||
      (grant.challenge && grant.challenge !== verifier)
    ) {
      return { ...json({ error: 'invalid_grant' }), status: 400 }
    }
    const accessToken = randomUUID()
    sessions.set(accessToken, grant.person)
    // JWT times are in seconds, not milliseconds.
    const now = Math.floor(Date.now() / 1000)
    const claims = {
      iss: `${origin}/identity`,
      aud: identityClient,
      iat: now,
      exp: now + 3600,
      nonce: grant.nonce,
      ...grant.person,
      email_verified: true,
    }
    const idToken = signed(claims, signingKeys().privateKey)
    return json({ access_token: accessToken, id_token: idToken, token_type: 'Bearer', expires_in: 3600 })
  }

  return call => {
    switch (call.path.slice(1).join('/')) {
      case '.well-known/openid-configuration':
        return json(configuration(`${call.origin}/identity`))
      case 'authorize':
        return picker(call.query, grants)
      case 'token':
        return token(call)
      case 'keys':
        // Exports only the public half. The `kid` must equal the one in the header that `signed`
        // writes, since clients use it to find the key.
        return json({
          keys: [
            { ...signingKeys().publicKey.export({ format: 'jwk' }), kid: '1', alg: 'RS256', use: 'sig' },
          ],
        })
      case 'userinfo': {
        const person = sessions.get(call.headers.authorization?.replace('Bearer ', '') ?? '')
        return person ? json({ ...person, email_verified: true }) : { status: 401 }
      }
      default:
        return { status: 404 }
    }
  }
}

/**
 * The paths must match the cases in `identityService`, and the issuer must equal the `iss` claim,
 * which clients compare.
 */
function configuration(issuer: string) {
  return {
    issuer,
    authorization_endpoint: `${issuer}/authorize`,
    token_endpoint: `${issuer}/token`,
    userinfo_endpoint: `${issuer}/userinfo`,
    jwks_uri: `${issuer}/keys`,
    response_types_supported: ['code'],
    subject_types_supported: ['public'],
    id_token_signing_alg_values_supported: ['RS256'],
    code_challenge_methods_supported: ['S256'],
  }
}

/** The account picker: one link per account, and one to cancel. */
function picker(query: URLSearchParams, grants: Map<string, Grant>): Reply {
  const redirect = query.get('redirect_uri')
  // Without a usable address there is nowhere to send an error, so it is shown as the page itself.
  if (!redirect || !URL.canParse(redirect) || query.get('client_id') !== identityClient) {
    return { status: 400, body: 'invalid_request' }
  }
  const link = (answer: Record<string, string>, text: string) => {
    const target = new URL(redirect)
    // `set` keeps other parameters that the redirect address already has. The state goes back
    // unchanged so that the client can recognise its own request, or empty if there was none.
    for (const [name, value] of Object.entries({ ...answer, state: query.get('state') ?? '' })) {
      target.searchParams.set(name, value)
    }
    return `<p><a href="${target.href.replaceAll('&', '&amp;')}">${text}</a></p>`
  }
  const accounts = people.map(person => {
    // Each view of the page creates a code for each person, though at most one link is followed.
    // The others stay in the map.
    const code = randomUUID()
    const challenge = query.get('code_challenge')
    grants.set(code, { person, redirect, challenge, nonce: query.get('nonce') })
    return link({ code }, `${person.name} · ${person.email}`)
  })
  return {
    headers: { 'Content-Type': 'text/html; charset=utf-8' },
    body: `<!doctype html><title>Elige una cuenta</title><h1>Elige una cuenta</h1>
${accounts.join('\n')}
${link({ error: 'access_denied' }, 'Cancelar')}`,
  }
}

function signed(claims: object, key: KeyObject): string {
  const encoded = [{ alg: 'RS256', typ: 'JWT', kid: '1' }, claims].map(part =>
    Buffer.from(JSON.stringify(part)).toString('base64url'),
  )
  // The signature covers the encoded header and claims with the dot between them, exactly as sent,
  // so they mustn't be serialised again.
  const text = encoded.join('.')
  return `${text}.${sign('sha256', Buffer.from(text), key).toString('base64url')}`
}

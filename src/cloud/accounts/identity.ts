import { createRemoteJWKSet, errors, type JWTVerifyGetKey, jwtVerify } from 'jose'
import { CloudError } from '../../core/account/cloudError'
import { log } from '../../core/log'

export interface IdentityProvider {
  /** An OpenID Connect issuer, such as "https://accounts.google.com". */
  issuer: string
  /** The OAuth client id that accepted tokens are issued for. */
  client: string
}

/** A person identified by the provider. */
export interface Identity {
  id: string
  /** Null unless the provider has verified the address. */
  email: string | null
}

/** Checks the tokens of one identity provider: signature, issuer, audience and expiry. */
export class IdTokens {
  readonly #provider: IdentityProvider
  #keys?: Promise<JWTVerifyGetKey>

  constructor(provider: IdentityProvider) {
    this.#provider = provider
  }

  async verify(idToken: string): Promise<Identity> {
    const { issuer, client } = this.#provider
    try {
      const { payload } = await jwtVerify(String(idToken), await this.#providersKeys(), {
        // Some tokens name the issuer without its scheme.
        issuer: [issuer, issuer.replace(/^https:\/\//, '')],
        audience: client,
        requiredClaims: ['sub', 'exp'],
        algorithms: ['RS256', 'ES256'],
      })
      const { sub, email, email_verified: isVerified } = payload
      return {
        id: `${issuer} ${sub}`,
        email: isVerified === true && typeof email === 'string' ? email : null,
      }
    } catch (error) {
      const isRefusal =
        error instanceof errors.JOSEError && !['ERR_JOSE_GENERIC', 'ERR_JWKS_TIMEOUT'].includes(error.code)
      log.warn(`[Cloud] An ID token was not accepted: ${error}`)
      throw new CloudError('auth', isRefusal ? 'invalid-credential' : 'network-request-failed')
    }
  }

  #providersKeys() {
    this.#keys ??= findKeys(this.#provider.issuer).catch(error => {
      this.#keys = undefined
      throw error
    })
    return this.#keys
  }
}

async function findKeys(issuer: string) {
  const answer = await fetch(`${issuer}/.well-known/openid-configuration`, {
    signal: AbortSignal.timeout(10_000),
  })
  const { jwks_uri: keys } = (await answer.json()) as { jwks_uri: string }
  return createRemoteJWKSet(new URL(keys))
}

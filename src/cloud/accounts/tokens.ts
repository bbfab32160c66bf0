import { createHash, randomBytes } from 'node:crypto'

export const newToken = () => randomBytes(32).toString('base64url')

/** Tokens are random enough for a simple hash. */
export const hashOfToken = (token: string) => createHash('sha256').update(token).digest('base64url')

import { createHash, randomBytes } from 'node:crypto'

export const newToken = () => randomBytes(32).toString('base64url')

/** A fast hash is enough: tokens are random, so unlike passwords they can't be guessed. */
export const hashOfToken = (token: string) => createHash('sha256').update(token).digest('base64url')

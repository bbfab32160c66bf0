import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)

/** Each hash takes 32 MiB and about a quarter of a second. */
const cost = { N: 2 ** 15, r: 8, p: 3 }
const hashBytes = 32

/** The cost stands in the hash, so that it can grow later. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return stored(salt, await hashWith(password, salt, cost))
}

/** Takes equally long without a stored hash, so that nobody learns from the time which accounts exist. */
export async function isPassword(password: string, storedHash: string | null | undefined): Promise<boolean> {
  const [, N, r, p, salt, hash] = (storedHash ?? nobodysHash).split('$') as [string, ...string[]]
  const storedCost = { N: Number(N), r: Number(r), p: Number(p) }
  const given = await hashWith(password, Buffer.from(salt!, 'base64url'), storedCost)
  return timingSafeEqual(given, Buffer.from(hash!, 'base64url')) && Boolean(storedHash)
}

function stored(salt: Buffer, hash: Buffer) {
  return ['scrypt', cost.N, cost.r, cost.p, salt.toString('base64url'), hash.toString('base64url')].join('$')
}

const nobodysHash = stored(randomBytes(16), randomBytes(hashBytes))

function hashWith(password: string, salt: Buffer, { N, r, p }: typeof cost) {
  // The same letters can be typed as different characters on different keyboards.
  return derive(password.normalize('NFKC'), salt, hashBytes, { N, r, p, maxmem: 256 * N * r })
}

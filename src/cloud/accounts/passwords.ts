import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)

export interface PasswordCost {
  N: number
  r: number
  p: number
}

/** Hashing a password takes 32 MiB and about a quarter of a second. */
const usualCost: PasswordCost = { N: 2 ** 15, r: 8, p: 3 }
const hashBytes = 32

/** Creates and checks password hashes. Each hash contains its cost, so the cost of new hashes can be raised later. */
export class PasswordHashes {
  readonly #cost: PasswordCost
  readonly #nobodys: string

  constructor(cost = usualCost) {
    this.#cost = cost
    this.#nobodys = written(cost, randomBytes(16), randomBytes(hashBytes))
  }

  async hash(password: string): Promise<string> {
    const salt = randomBytes(16)
    return written(this.#cost, salt, await hashWith(password, salt, this.#cost))
  }

  /** Returns false without a stored hash, but takes just as long, to avoid revealing which accounts exist. */
  async isRight(password: string, stored: string | null | undefined): Promise<boolean> {
    const [, N, r, p, salt, hash] = (stored ?? this.#nobodys).split('$')
    const cost = { N: Number(N), r: Number(r), p: Number(p) }
    const given = await hashWith(password, Buffer.from(salt!, 'base64url'), cost)
    return timingSafeEqual(given, Buffer.from(hash!, 'base64url')) && Boolean(stored)
  }
}

function written({ N, r, p }: PasswordCost, salt: Buffer, hash: Buffer) {
  return ['scrypt', N, r, p, salt.toString('base64url'), hash.toString('base64url')].join('$')
}

function hashWith(password: string, salt: Buffer, { N, r, p }: PasswordCost) {
  // Normalised, because keyboards may encode the same letter differently: "ñ" as one character or as two.
  return derive(password.normalize('NFKC'), salt, hashBytes, { N, r, p, maxmem: 256 * N * r })
}

/** Something passed from one device to another by a short code, which is the id of a document in `collection`. */
export interface Transfer {
  collection: string
  lifeMs: number
  /** The document's `status` once something has arrived. Until then, its status is "waiting". */
  completed: string
}

/** A phone's browser sends a list to a player: usually a TV, but phones and tablets can receive lists, too. */
export const listTransfer: Transfer = {
  collection: 'pairing_sessions',
  lifeMs: 600_000,
  completed: 'completed',
}

/** Links the page in a TV's browser to the user who confirms its code on a phone or tablet. */
export const tvPageTransfer: Transfer = { collection: 'link_codes', lifeMs: 600_000, completed: 'linked' }

/** A phone or tablet sends its key for the AI model to a TV. */
export const aiKeyTransfer: Transfer = {
  collection: 'ai_key_transfer',
  lifeMs: 180_000,
  completed: 'transferred',
}

export const transfers = [listTransfer, tvPageTransfer, aiKeyTransfer]

export const transferCodeLength = 6
/** Without I, O, 0 and 1, which are easily confused from the sofa. */
const alphabet = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

export function generateTransferCode(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(transferCodeLength))
  return Array.from(bytes, byte => alphabet[byte % alphabet.length]).join('')
}

/** Normalises a typed code, which may be in lower case, or contain spaces or the dot that a TV shows in the middle. */
export const typedTransferCode = (text: string): string =>
  text
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, transferCodeLength)

const isCode = (text: string) => text.length === transferCodeLength

/** Finds the code in the text of a QR code, which is either an address with "code=" or just the code. */
export function extractPairingCode(text: string): string | undefined {
  const named = URL.canParse(text) && new URL(text).searchParams.get('code')?.trim().toUpperCase()
  if (named && isCode(named)) return named
  const whole = text.trim().toUpperCase()
  return isCode(whole) && /^[A-Z0-9]+$/.test(whole) ? whole : undefined
}

/**
 * Generates codes until `create` accepts one, at most 5. `create` must fail with "already-exists" if a code is in use.
 */
export async function createWithNewCode(create: (code: string) => Promise<void>): Promise<string> {
  for (let draws = 1; ; draws++) {
    const code = generateTransferCode()
    try {
      await create(code)
      return code
    } catch (error) {
      if ((error as { code?: string }).code !== 'already-exists' || draws === 5) throw error
    }
  }
}

/** What goes from one device to another by a short code. The code names a document of the collection. */
export interface Transfer {
  collection: string
  lifeMs: number
  /** The document's `status` once something has arrived; "waiting" before. */
  completed: string
}

/** A phone's browser gives a list to a TV. */
export const listTransfer: Transfer = {
  collection: 'pairing_sessions',
  lifeMs: 600_000,
  completed: 'completed',
}

/** A phone confirms the page that the browser of a television shows. */
export const tvPageTransfer: Transfer = { collection: 'link_codes', lifeMs: 600_000, completed: 'linked' }

/** A phone gives its key for the model to a TV. */
export const aiKeyTransfer: Transfer = {
  collection: 'ai_key_transfer',
  lifeMs: 180_000,
  completed: 'transferred',
}

export const transfers = [listTransfer, tvPageTransfer, aiKeyTransfer]

export const transferCodeLength = 6
/** Without I, O, 0 and 1, which look like others from the sofa. */
const alphabet = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

export function generateTransferCode(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(transferCodeLength))
  return Array.from(bytes, byte => alphabet[byte % alphabet.length]).join('')
}

/** The code as people may write it: small, with blanks or the dot that a TV shows in its middle. */
export const typedTransferCode = (text: string): string =>
  text
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, transferCodeLength)

const isCode = (text: string) => text.length === transferCodeLength

/** The code that a scanned text carries: an address with "code=", or nothing but the code. */
export function extractPairingCode(text: string): string | undefined {
  const named = URL.canParse(text) && new URL(text).searchParams.get('code')?.trim().toUpperCase()
  if (named && isCode(named)) return named
  const whole = text.trim().toUpperCase()
  return isCode(whole) && /^[A-Z0-9]+$/.test(whole) ? whole : undefined
}

/** Draws codes until `create` finds one that nobody uses: it fails with "already-exists" for the others. */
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

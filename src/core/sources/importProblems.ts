/** What can keep a list from coming in. It is decided where it happens; the page has a sentence for each. */
export const importProblems = [
  /** Its address or its account has not been given. */
  'incomplete',
  /** The server doesn't know this user and password. */
  'wrongAccount',
  /** The account has ended, or its provider has blocked it. */
  'expired',
  /** This device has no network. */
  'offline',
  /** No server has this name. */
  'unknownServer',
  /** The connection is refused or cut: a server that is down looks like one that an operator blocks. */
  'unreachable',
  /** A web page came in place of a playlist: what operators answer for a server that they block. */
  'blocked',
  'timeout',
  /** The certificate of the server is not accepted. */
  'untrusted',
  /** The server answers with an error. */
  'refused',
  /** The server is there, and has no list at this address. */
  'noList',
  'empty',
  /** It ended, or fell silent, before all of it was there. */
  'cutOff',
  'tooLarge',
  /** The disk of this device has no room left. */
  'diskFull',
  /** All lists together would take more than the store may hold. */
  'storeFull',
  /** The store can't take it for some other reason. */
  'unsaved',
  'unexpected',
] as const
export type ImportProblem = (typeof importProblems)[number]

/** Crosses from thread to thread with its fields. */
export class ImportError extends Error {
  override name = 'ImportError'
  readonly code: ImportProblem
  /** What the server answered, where that is the problem. */
  readonly status?: number

  constructor(
    code: ImportProblem,
    message: string,
    { status, cause }: { status?: number; cause?: unknown } = {},
  ) {
    super(message, { cause })
    this.code = code
    if (status !== undefined) this.status = status
  }
}

export function importProblemOf(error: unknown): ImportProblem {
  const code = (error as { code?: unknown } | null | undefined)?.code
  return importProblems.find(problem => problem === code) ?? 'unexpected'
}

/** What can keep a list from coming in. It is decided where it happens; the page has a sentence for each. */
export const importProblems = [
  'noAddress',
  /** Server, user name or password is missing. */
  'noAccount',
  /** What was typed can't be an address. */
  'badAddress',
  /** The server doesn't know this user and password. */
  'wrongAccount',
  'expired',
  /** The provider has blocked the account. */
  'disabled',
  /** This device has no network. */
  'offline',
  /** No server has this name. */
  'unknownServer',
  /** The server takes no connection: one that is down looks like one that an operator blocks. */
  'unreachable',
  /** The connection was cut before an answer came. */
  'interrupted',
  /** A web page came in place of a list: what operators answer for a server that they block. */
  'blocked',
  'timeout',
  /** The certificate of the server is not accepted. */
  'untrusted',
  /** The server answered the login with an error, whose status is known. */
  'loginRefused',
  /** The same for a list. */
  'listRefused',
  /** The server is there and has no list at this address. */
  'noList',
  'oddAnswer',
  /** The list ended, or fell silent, before all of it was there. */
  'cutOff',
  'tooLarge',
  'emptyPlaylist',
  'emptyAccount',
  /** The disk of this device has no room left. */
  'diskFull',
  /** All lists together would take more than the store may hold. */
  'storeFull',
  /** The store can't take the list for some other reason. */
  'unsaved',
  'unexpected',
] as const
export type ImportProblem = (typeof importProblems)[number]

/** Servers often let in accounts that have ended, and even send their lists. */
export type AccountTrouble = Extract<ImportProblem, 'expired' | 'disabled'>

/** Crosses from thread to thread with its fields. Its message is for the log. */
export class ImportError extends Error {
  override name = 'ImportError'
  readonly code: ImportProblem
  /** What the server answered, where that is the problem. */
  readonly status?: number

  constructor(
    code: ImportProblem,
    message: string = code,
    { status, cause }: { status?: number; cause?: unknown } = {},
  ) {
    super(message, { cause })
    this.code = code
    if (status !== undefined) this.status = status
  }
}

export function importProblemOf(error: unknown): ImportProblem {
  const code = (error as { code?: unknown } | null | undefined)?.code
  // What the database and the system call a disk without room.
  if (code === 'SQLITE_FULL' || code === 'ENOSPC') return 'diskFull'
  return importProblems.find(problem => problem === code) ?? 'unexpected'
}

/** The list came, and found no place here. */
export const isOfStore = (problem: ImportProblem) => isOfRoom(problem) || problem === 'unsaved'

const onTheWay: ImportProblem[] = [
  'offline',
  'unknownServer',
  'unreachable',
  'interrupted',
  'blocked',
  'timeout',
]

/** Whether it lies on the way to the server rather than in its answer. */
export const isOfNetwork = (problem: ImportProblem) => onTheWay.includes(problem)

/** These come back with every download, until somebody makes room. */
export const isOfRoom = (problem: ImportProblem) => problem === 'diskFull' || problem === 'storeFull'

/** What the user is told of a certificate that is not accepted: by lists, and by their films and channels. */
export const untrustedServerText =
  'Error de seguridad en la conexión. El servidor puede tener un certificado inválido. Comprueba la URL del servidor.'

/**
 * The reasons why an import can fail. The code that detects a problem reports one of them, and the page has a message
 * for each.
 */
export const importProblems = [
  'noAddress',
  /** Server, user name or password is missing. */
  'noAccount',
  /** The typed text can't be an address. */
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
  /**
   * The server accepts no connections. It may be down, or blocked by the user's internet provider: both look the same.
   */
  'unreachable',
  /** The connection was cut before the whole response had arrived. */
  'interrupted',
  /** A web page arrived instead of a list. Internet providers return one for servers that they block. */
  'blocked',
  'timeout',
  /** No secure connection could be made, usually because the server's certificate isn't accepted. */
  'untrusted',
  /** The server answered the login with an HTTP error. */
  'loginRefused',
  /** The server answered the request for a list with an HTTP error. */
  'listRefused',
  /** The server answers, but has no list at this address. */
  'noList',
  'oddAnswer',
  /** The response ended normally, but the list in it is incomplete. */
  'cutOff',
  'tooLarge',
  'emptyPlaylist',
  'emptyAccount',
  /** The disk of this device has no room left. */
  'diskFull',
  /** All lists together would exceed the store's limit. */
  'storeFull',
  /** The list couldn't be stored for some other reason. */
  'unsaved',
  'unexpected',
] as const
export type ImportProblem = (typeof importProblems)[number]

/**
 * Problems of an account that needn't stop an import: servers often still accept such accounts, and even send their
 * lists.
 */
export type AccountTrouble = Extract<ImportProblem, 'expired' | 'disabled'>

/** Why an account's streams can't be played or downloaded. */
export type AccountProblem = AccountTrouble | 'wrongAccount'

export const accountProblemTexts: Record<AccountProblem, string> = {
  wrongAccount: 'Credenciales incorrectas. Verifica usuario y contraseña.',
  expired: 'Tu cuenta ha caducado. Renuévala con tu proveedor.',
  disabled: 'Tu proveedor ha bloqueado esta cuenta. Contacta con él.',
}

/** Keeps its fields when passed between threads. Its message is for the log. */
export class ImportError extends Error {
  override name = 'ImportError'
  readonly code: ImportProblem
  /** The HTTP status, if that is the problem. */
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
  // The database and the operating system report a full disk with these codes.
  if (code === 'SQLITE_FULL' || code === 'ENOSPC') return 'diskFull'
  return importProblems.find(problem => problem === code) ?? 'unexpected'
}

/** Whether the list arrived but could not be stored. */
export const isOfStore = (problem: ImportProblem) => isOfRoom(problem) || problem === 'unsaved'

const onTheWay: ImportProblem[] = [
  'offline',
  'unknownServer',
  'unreachable',
  'interrupted',
  'blocked',
  'timeout',
]

/** Whether the problem is on the way to the server rather than in its answer. */
export const isOfNetwork = (problem: ImportProblem) => onTheWay.includes(problem)

/**
 * Whether there is no room for the list. Such a problem recurs with every download, until the user frees some space.
 */
export const isOfRoom = (problem: ImportProblem) => problem === 'diskFull' || problem === 'storeFull'

/** The message about an untrusted certificate, for lists as well as their films and channels. */
export const untrustedServerText =
  'Error de seguridad en la conexión. El servidor puede tener un certificado inválido. Comprueba la URL del servidor.'

import { ImportError, type ImportProblem, importProblemOf } from '../../core/sources/importProblems'
import { HttpError, type HttpErrorKind } from '../platform/httpError'

const problems: Record<HttpErrorKind, ImportProblem> = {
  offline: 'offline',
  host: 'unknownServer',
  connection: 'unreachable',
  cut: 'interrupted',
  timeout: 'timeout',
  security: 'untrusted',
  answer: 'oddAnswer',
  size: 'tooLarge',
  request: 'badAddress',
}

/**
 * Turns any failure to load a list into one that the page can explain. Unknown errors count as failures to store it.
 */
export function importErrorFrom(error: unknown): ImportError {
  if (error instanceof ImportError) return error
  const problem = error instanceof HttpError ? problems[error.kind] : importProblemOf(error)
  return new ImportError(problem === 'unexpected' ? 'unsaved' : problem, String(error), { cause: error })
}

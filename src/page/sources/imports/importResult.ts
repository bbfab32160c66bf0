import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { isOfRoom } from '../../../core/sources/importProblems'
import type { KindProblems } from '../../../device/api'
import { importProblemText } from './importProblemTexts'

export interface ImportResult {
  /** What is stored of the list now. */
  total: number
  problems: KindProblems
  /** What is noted when nothing was missing. */
  done: string
}

/** What is noted on a list after its import, so that the next start knows what to fetch. */
export function noteOfResult({ total, problems, done }: ImportResult) {
  const missing = Object.keys(problems) as ImportedKind[]
  const incomplete = `Live listo (${total}); películas/series no disponibles ahora.`
  return {
    lastSyncStatus: missing.length ? 'partial' : 'ok',
    lastSyncMessage: textOfRoom(problems) ?? (missing.length ? incomplete : done),
    channelCount: total,
    // What finds no room now would find none at the next start.
    failedKinds: missing.filter(kind => !isOfRoom(problems[kind]!)),
  } satisfies Partial<IptvProvider>
}

/** The user can do something about it, so he has to know. */
export function textOfRoom(problems: KindProblems): string | undefined {
  const code = Object.values(problems).find(isOfRoom)
  return code && importProblemText({ code })
}

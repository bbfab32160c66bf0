import type { ImportedKind, IptvProvider } from '../../../core/catalog'
import { isOfRoom } from '../../../core/sources/importProblems'
import type { KindProblems } from '../../../device/api'
import { importProblemText } from './importProblemTexts'

export interface ImportResult {
  /** Number of items that are now stored. */
  total: number
  problems: KindProblems
  /** The message to store if nothing was missing. */
  done: string
}

/** What to store with a list after its import, so that the next start knows what to load. */
export function noteOfResult({ total, problems, done }: ImportResult) {
  const missing = Object.keys(problems) as ImportedKind[]
  const incomplete = `Live listo (${total}); películas/series no disponibles ahora.`
  return {
    lastSyncStatus: missing.length ? 'partial' : 'ok',
    lastSyncMessage: textOfRoom(problems) ?? (missing.length ? incomplete : done),
    channelCount: total,
    // Leaves out kinds that don't fit on the disk, because they wouldn't fit at the next start either.
    failedKinds: missing.filter(kind => !isOfRoom(problems[kind]!)),
  } satisfies Partial<IptvProvider>
}

/** The message about a lack of space, if there was one: users have to know, because they can do something about it. */
export function textOfRoom(problems: KindProblems): string | undefined {
  const code = Object.values(problems).find(isOfRoom)
  return code && importProblemText({ code })
}

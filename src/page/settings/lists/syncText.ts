import type { IptvProvider } from '../../../core/catalog'
import { formatShortDateTime } from '../../../core/time/dateText'

/** How the last import of a list ended; undefined when there was none. */
export function formatSyncStatus({
  lastSyncStatus,
  lastSyncAt,
}: Pick<IptvProvider, 'lastSyncStatus' | 'lastSyncAt'>): string | undefined {
  if (!lastSyncStatus && !lastSyncAt) return undefined
  const words = lastSyncStatus === 'ok' ? 'Sync OK' : lastSyncStatus === 'error' ? 'Sync error' : 'Sync'
  return `${words} · ${lastSyncAt ? formatShortDateTime(lastSyncAt) : 'fecha desconocida'}`
}

import { createHash } from 'node:crypto'
import { CloudError } from '../../core/account/cloudError'
import type { Fields } from '../../core/account/documents'
import { checkedFields } from '../documents/fields'
import type { CloudFunction } from './CloudFunction'

const maxItems = 100

/** Stores how far the user has watched each film and episode; ignores anything older than the stored state. */
export const syncWatchProgress: CloudFunction = async (payload, { uid, transaction }) => {
  const { items } = (payload ?? {}) as { items?: unknown }
  if (!Array.isArray(items) || items.length > maxItems) {
    throw new CloudError('functions', 'invalid-argument', `"items" must be a list of at most ${maxItems}`)
  }
  const now = new Date()
  const watched = items.map(item => {
    const fields = checkedFields(item, now)
    // A device whose clock is ahead would otherwise block the updates of all others.
    return { ...fields, updatedAtMs: Math.min(timeOf(fields), now.getTime()) }
  })
  await transaction(own => {
    for (const item of watched) {
      const path = `users/${uid}/watch_progress/${idOf(item)}`
      const storedAt = timeOf(own.read(path))
      // Progress stored by earlier versions may be dated in the future.
      if (storedAt <= timeOf(item) || storedAt > Date.now()) own.set(path, item, false)
    }
  })
}

/** Hashed, because stream ids are URLs, which can't be part of a document path. */
function idOf({ streamId = '', episodeId = '' }: Fields) {
  return createHash('sha256').update(`${streamId}|${episodeId}`).digest('base64url')
}

function timeOf(item: Fields | null) {
  return typeof item?.updatedAtMs === 'number' ? item.updatedAtMs : 0
}

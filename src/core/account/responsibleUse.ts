/** Version of the terms of responsible use. Users who accepted an older one must accept this one, too. */
export const responsibleUseVersion = 3

const key = (uid: string, field: string) => `telvane.responsible_use.${uid}.${field}`

export const responsibleUseAcceptedVersionKey = (uid: string) => key(uid, 'accepted_version')
export const responsibleUseAcceptedAtKey = (uid: string) => key(uid, 'accepted_at_epoch_ms')
export const responsibleUsePendingSyncKey = (uid: string) => key(uid, 'pending_remote_sync')
export const responsibleUseLastRemoteAttemptKey = (uid: string) => key(uid, 'last_remote_attempt_epoch_ms')

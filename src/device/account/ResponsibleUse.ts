/*
 * Keeps a user's acceptance in this device's preferences and copies it to the user's cloud
 * document. Accepting stores the version, the time and a pending flag, then starts the copy
 * without waiting for it. The flag is cleared only after a successful write, so later calls know
 * whether a copy is still owed. Unforced attempts are spaced out, and each wait for the cloud is
 * limited.
 */
import { serverTime } from '../../core/account/documents'
import {
  responsibleUseAcceptedAtKey,
  responsibleUseAcceptedVersionKey,
  responsibleUseLastRemoteAttemptKey,
  responsibleUsePendingSyncKey,
  responsibleUseVersion,
} from '../../core/account/responsibleUse'
import { type Clock, withTimeout } from '../../core/clock'
import { flagPreference, numberPreference, type Preferences } from '../../core/preferences'
import type { ResponsibleUseRecord } from './api'
import type { Cloud } from './cloud'

const attemptSpacingMs = 30_000
const writeTimeoutMs = 3000

/**
 * Records on this device that a user has accepted the declaration of responsible use. This record decides whether the
 * user may continue. If copying it to the cloud fails, `SessionGate` tries again at the next start or sign-in.
 */
export class ResponsibleUse implements ResponsibleUseRecord {
  readonly #preferences: Preferences
  readonly #cloud: Cloud
  readonly #clock: Clock

  constructor(preferences: Preferences, cloud: Cloud, clock: Clock) {
    this.#preferences = preferences
    this.#cloud = cloud
    this.#clock = clock
  }

  async isResponsibleUseAccepted(uid: string) {
    const version = numberPreference(this.#preferences, responsibleUseAcceptedVersionKey(uid))
    // A newer stored version counts too. Raising the required version makes users with an older
    // one accept again.
    return version !== undefined && version >= responsibleUseVersion
  }

  async acceptResponsibleUse(email: string | null, uid: string) {
    await this.#preferences.set(responsibleUseAcceptedVersionKey(uid), responsibleUseVersion)
    await this.#preferences.set(responsibleUseAcceptedAtKey(uid), this.#clock.now())
    await this.#preferences.set(responsibleUsePendingSyncKey(uid), true)
    // Not awaited, as a silent cloud would hold the user up for three seconds. Forced, so that a
    // recent attempt doesn't postpone it.
    void this.syncResponsibleUseToCloud(email, uid, true)
  }

  async syncResponsibleUseToCloud(email: string | null, uid: string, force = false) {
    if (!(await this.isResponsibleUseAccepted(uid))) return false
    // A missing flag counts as owed, so an acceptance stored without one is still copied.
    const isOwed = flagPreference(this.#preferences, responsibleUsePendingSyncKey(uid)) ?? true
    if (!isOwed && !force) return true
    const now = this.#clock.now()
    const lastAttempt = numberPreference(this.#preferences, responsibleUseLastRemoteAttemptKey(uid)) ?? 0
    if (!force && now - lastAttempt < attemptSpacingMs) return false
    try {
      // Stored before the request, so that failed attempts count as well: after one at 0 s that
      // times out at 3 s, the next unforced one may start at 30 s.
      await this.#preferences.set(responsibleUseLastRemoteAttemptKey(uid), now)
      // The timeout ends the wait but doesn't withdraw the write, which may still arrive.
      // Repeating it merges the same fields again.
      await withTimeout(this.#clock, writeTimeoutMs, this.#copyToCloud(email?.trim(), uid))
      await this.#preferences.set(responsibleUsePendingSyncKey(uid), false)
      return true
    } catch {
      return false
    }
  }

  #copyToCloud(email: string | undefined, uid: string) {
    const responsibleUse = {
      accepted: true,
      acceptedVersion: responsibleUseVersion,
      acceptedAt: serverTime,
      acceptedSource: 'post_login_commitment',
    }
    // Without an address the field is absent, not empty, so merging leaves a stored address alone.
    const profile = { uid, ...(email && { email }), responsibleUse }
    return this.#cloud.documents.write([{ path: `users/${uid}`, set: profile, merge: true }])
  }
}

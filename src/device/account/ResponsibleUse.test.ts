/*
 * Checks which stored versions count as accepted, and when an acceptance is copied to the cloud.
 * The record works on preferences in memory, a manual clock and a cloud that either notes each
 * write or never answers. The second test follows one acceptance through a timeout, the waiting
 * time between attempts, a successful copy and a forced one.
 */
import { expect, test } from 'vitest'
import type { DocumentWrite } from '../../core/account/documents'
import { serverTime } from '../../core/account/documents'
import { ManualClock } from '../../core/clock'
import { memoryPreferences } from '../../core/preferences'
import type { Cloud } from './cloud'
import { ResponsibleUse } from './ResponsibleUse'

const key = (field: string) => `telvane.responsible_use.eva.${field}`

/** A device's record, and a cloud that can stop answering. */
function openRecord(stored = {}) {
  const clock = new ManualClock()
  const preferences = memoryPreferences(stored)
  const cloud = { isSilent: false, written: [] as DocumentWrite[] }
  const documents = {
    async write(writes: DocumentWrite[]) {
      // This promise never settles, so only the record's own timeout can end the wait.
      if (cloud.isSilent) await new Promise(() => {})
      cloud.written.push(...writes)
    },
  }
  const record = new ResponsibleUse(preferences, { documents } as Cloud, clock)
  return { record, clock, preferences, cloud }
}

test.each([
  [undefined, false],
  [2, false],
  [3, true],
])('a stored version %s counts as accepted: %s', async (version, accepted) => {
  // Without a version this passes undefined, so the record starts with empty preferences.
  const { record } = openRecord(version && { [key('accepted_version')]: version })
  expect(await record.isResponsibleUseAccepted('eva')).toBe(accepted)
  // No pending flag is stored, which counts as still to be copied. Version 3 is therefore written,
  // and version 2 is turned down first.
  expect(await record.syncResponsibleUseToCloud('', 'eva')).toBe(accepted)
})

test('accepting doesn’t wait for the cloud, which is updated later', async () => {
  const { record, clock, preferences, cloud } = openRecord()
  cloud.isSilent = true
  await record.acceptResponsibleUse(' eva@example.com ', 'eva')
  expect(await record.isResponsibleUseAccepted('eva')).toBe(true)
  await clock.advanceSettled(3000)
  expect(preferences.get(key('pending_remote_sync'))).toBe(true)

  cloud.isSilent = false
  // 3000 + 26,999 is 29,999 ms since the first attempt, one short of the 30,000 required.
  clock.advance(26_999)
  expect(await record.syncResponsibleUseToCloud(null, 'eva')).toBe(false)
  clock.advance(1)
  expect(await record.syncResponsibleUseToCloud(' eva@example.com ', 'eva')).toBe(true)
  expect(preferences.get(key('pending_remote_sync'))).toBe(false)
  // Nothing is pending any more, so this succeeds without the second write that the check below
  // would notice.
  expect(await record.syncResponsibleUseToCloud(null, 'eva')).toBe(true)
  const responsibleUse = {
    accepted: true,
    acceptedVersion: 3,
    acceptedAt: serverTime,
    acceptedSource: 'post_login_commitment',
  }
  expect(cloud.written).toEqual([
    { path: 'users/eva', merge: true, set: { uid: 'eva', email: 'eva@example.com', responsibleUse } },
  ])
  // Forcing writes again. Without an address the field is left out, so that merging keeps the
  // stored one.
  expect(await record.syncResponsibleUseToCloud(null, 'eva', true)).toBe(true)
  expect(cloud.written.at(-1)).toMatchObject({
    set: expect.not.objectContaining({ email: expect.anything() }),
  })
})

// Deployed by `firebase deploy`: the cloud service as functions.
import { initializeApp } from 'firebase-admin/app'
import { getAuth } from 'firebase-admin/auth'
import { getFirestore } from 'firebase-admin/firestore'
import { HttpsError, onCall, onRequest } from 'firebase-functions/https'
import { defineSecret } from 'firebase-functions/params'
import { onSchedule } from 'firebase-functions/scheduler'
import { lineOf } from '../../src/cloud/clientAddress'
import { linkPagesOf } from '../../src/cloud/pages/linkPages'
import { answerPage } from '../../src/cloud/pages/server'
import { isCloudError } from '../../src/core/account/cloudError'
import { systemClock } from '../../src/core/clock'
import { FirebaseService } from './FirebaseService'

initializeApp()
const { GCLOUD_PROJECT, TELVANE_LINK_PAGE } = process.env
const address = TELVANE_LINK_PAGE || `https://${GCLOUD_PROJECT}.web.app`
const service = new FirebaseService(getFirestore(), getAuth(), systemClock, address)

/** Only for signed-in users. The service's own errors reach the player unchanged. */
function callable(answer, options = {}) {
  return onCall({ maxInstances: 100, ...options }, async ({ auth, data, rawRequest }) => {
    if (!auth) throw new HttpsError('unauthenticated', 'Nobody is signed in')
    const caller = { uid: auth.uid, signedInAt: auth.token.auth_time * 1000, address: addressOf(rawRequest) }
    try {
      return (await answer(data, caller)) ?? null
    } catch (error) {
      if (!isCloudError(error)) throw error
      const { service, code, message } = error
      throw new HttpsError('failed-precondition', message || code, { service, code })
    }
  })
}

/** The last address is the one that the service itself saw; clients can forge the ones before it. */
const addressOf = ({ headers, ip }) =>
  lineOf(headers['x-forwarded-for']?.split(',').at(-1).trim() ?? ip ?? '')

export const geminiProxy = callable((data, caller) => service.call('geminiProxy', data, caller), {
  secrets: [defineSecret('TELVANE_MODEL_KEY')],
})
export const syncWatchProgress = callable((data, caller) => service.call('syncWatchProgress', data, caller))
export const documents = callable((data, caller) => service.documents(data, caller))
export const deleteUser = callable((_, caller) => service.deleteUser(caller), { timeoutSeconds: 540 })

const linkPages = linkPagesOf(service)
/** These requests come through the hosting, which adds the client's address. */
export const pages = onRequest({ maxInstances: 100 }, (request, response) =>
  answerPage(linkPages, request, response, lineOf(request.headers['fastly-client-ip'] ?? addressOf(request))),
)

export const sweep = onSchedule('every 1 minutes', () => service.sweep())

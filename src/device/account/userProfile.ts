import { isCloudError } from '../../core/account/cloudError'
import { serverTime } from '../../core/account/documents'
import type { User } from '../../core/account/user'
import type { Cloud } from './cloud'
import { log } from './log'

/** Creates the user's cloud profile if there is none. A failure is only logged, so that the user can still sign in. */
export async function ensureUserProfile(cloud: Cloud, { uid, email }: User) {
  const path = `users/${uid}`
  try {
    if (await cloud.documents.read(path)) return
    const profile = { uid, email: email ?? '', createdAt: serverTime }
    await cloud.documents.write([{ path, set: profile, merge: true }])
  } catch (error) {
    if (!isCloudError(error)) return log(`Error inesperado creando ${path}: ${error}`)
    if (error.code === 'permission-denied') log(`Permiso denegado al crear ${path}.`)
    else log(`Error creando ${path}: ${error.code} ${error.message}`)
  }
}

/** Records in the cloud profile on which device the account was created. */
export async function writeUserProfile(cloud: Cloud, { uid, email }: User, deviceId: string) {
  const path = `users/${uid}`
  const profile = { uid, email: email ?? '', deviceId }
  try {
    const isKnown = await cloud.documents.read(path)
    const write = isKnown ? { set: profile, merge: true } : { set: { ...profile, createdAt: serverTime } }
    await cloud.documents.write([{ path, ...write }])
  } catch (error) {
    log(`Error guardando perfil: ${error}`)
  }
}

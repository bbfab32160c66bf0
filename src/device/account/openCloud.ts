import { join } from 'node:path'
import type { Directories } from '../platform/directories'
import type { Secrets } from '../platform/secrets'
import type { Cloud } from './cloud'
import { ownCloud, sharedCloud } from './cloudLines'
import { readFirebaseConfig } from './firebase/config'
import { FirebaseCloud } from './firebase/FirebaseCloud'
import { loadFirebaseSdk } from './firebase/sdk'
import { TelvaneCloud } from './TelvaneCloud'

/**
 * Opens the service for accounts and documents: this device's own, the one at the given address or, with
 * "firebase:FILE", the project described in that file.
 */
export async function openCloud(
  address: string | undefined,
  directories: Directories,
  secrets: Secrets,
): Promise<Cloud> {
  if (address?.startsWith('firebase:')) {
    const config = await readFirebaseConfig(address.slice('firebase:'.length))
    return FirebaseCloud.open({
      config,
      secrets,
      sdk: loadFirebaseSdk(process.env.TELVANE_FIREBASE_SDK ?? '.'),
    })
  }
  const file = join(directories.root, 'cloud', 'cloud.db')
  return TelvaneCloud.open({
    openLine: address ? sharedCloud(address) : ownCloud({ file }),
    name: address ?? 'own',
    // Undefined for the player's own cloud, because other devices can't open its pages.
    pages: address,
    isOwn: !address,
    secrets,
  })
}

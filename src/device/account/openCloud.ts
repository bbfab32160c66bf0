import { join } from 'node:path'
import type { Directories } from '../platform/directories'
import type { Secrets } from '../platform/secrets'
import type { Cloud } from './cloud'
import { ownCloud, sharedCloud } from './cloudLines'
import { TelvaneCloud } from './TelvaneCloud'

/** The service for accounts and documents: this device's own, or the one at the given address. */
export function openCloud(
  address: string | undefined,
  directories: Directories,
  secrets: Secrets,
): Promise<Cloud> {
  const file = join(directories.root, 'cloud', 'cloud.db')
  return TelvaneCloud.open({
    openLine: address ? sharedCloud(address) : ownCloud({ file }),
    name: address ?? 'own',
    secrets,
  })
}

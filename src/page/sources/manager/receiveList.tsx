import type { IptvProvider } from '../../../core/catalog'
import type { PlatformApi } from '../../../device/api'
import { openPage } from '../../ui/routes'
import { TvPairingScreen } from '../receive/TvPairingScreen'

/** Opens the page that receives a list from a phone; resolves to the list once it is imported. */
export type ReceiveList = () => Promise<IptvProvider | undefined>

/** Returns the function that receives a list, or undefined if phones can't reach the linking page. */
export async function findReceiveList(platform: PlatformApi): Promise<ReceiveList | undefined> {
  const { linking: linkPage } = await platform.webPages()
  if (!linkPage) return undefined
  return () =>
    openPage<IptvProvider>(close => (
      <TvPairingScreen linkPage={linkPage} onProviderReceived={close} onBack={() => close()} />
    ))
}

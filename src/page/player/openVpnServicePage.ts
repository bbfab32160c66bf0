import type { AppObjects } from '../window/AppObjects'

type Device = Pick<AppObjects, 'device'>

/** Whether the address of a VPN provider's page is configured. If not, screens don't offer the page. */
export const hasVpnServicePage = async ({ device }: Device): Promise<boolean> =>
  Boolean((await device.platform.webPages()).vpn)

/** Opens the VPN provider's page in the user's default browser. */
export async function openVpnServicePage({ device }: Device) {
  const { vpn } = await device.platform.webPages()
  if (vpn) await device.platform.openExternal(vpn)
}

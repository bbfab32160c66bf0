import type { AppObjects } from '../window/AppObjects'

type Device = Pick<AppObjects, 'device'>

/** False if no address is configured: screens then don't offer the page. */
export const hasVpnServicePage = async ({ device }: Device): Promise<boolean> =>
  Boolean((await device.platform.webPages()).vpn)

/** Opens the page in the user's own browser. */
export async function openVpnServicePage({ device }: Device) {
  const { vpn } = await device.platform.webPages()
  if (vpn) await device.platform.openExternal(vpn)
}

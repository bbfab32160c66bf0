import type { AppObjects } from '../window/AppObjects'

type Device = Pick<AppObjects, 'device'>

/** Without an address nothing leads there. */
export const hasVpnServicePage = async ({ device }: Device): Promise<boolean> =>
  Boolean((await device.platform.webPages()).vpn)

/** Opens it in the user's own browser. */
export async function openVpnServicePage({ device }: Device) {
  const { vpn } = await device.platform.webPages()
  if (vpn) await device.platform.openExternal(vpn)
}

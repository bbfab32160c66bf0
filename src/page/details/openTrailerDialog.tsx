import { openDialog } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { TrailerScreen } from './TrailerScreen'

/** Plays a title's trailer above the page; resolves when it is closed. */
export async function openTrailerDialog(
  { device }: Pick<AppObjects, 'device'>,
  videoKey: string,
): Promise<void> {
  const { trailer } = await device.platform.webPages()
  const address = new URL(encodeURIComponent(videoKey), trailer.replace(/\/*$/, '/'))
  address.search = 'autoplay=1&enablejsapi=1&playsinline=1&rel=0'
  await openDialog<void>(close => <TrailerScreen address={address.href} close={close} />, {
    label: 'Tráiler oficial',
  })
}

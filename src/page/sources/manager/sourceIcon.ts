import type { IconName } from '../../ui/icons/icons'

/** Icon for the kind of a list: an address, or an account. */
export const sourceIcon = (isM3u: boolean): IconName => (isM3u ? 'link' : 'person')

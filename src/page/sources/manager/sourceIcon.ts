import type { IconName } from '../../ui/icons/icons'

/** The sign of a list's kind: an address, or an account. */
export const sourceIcon = (isM3u: boolean): IconName => (isM3u ? 'link' : 'person')

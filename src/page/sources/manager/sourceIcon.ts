import type { IconName } from '../../ui/icons/icons'

/** Icon for a type of list: a link for an M3U address, a person for an account. */
export const sourceIcon = (isM3u: boolean): IconName => (isM3u ? 'link' : 'person')

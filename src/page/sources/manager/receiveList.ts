import type { IptvProvider } from '../../../core/catalogue'

/**
 * Opens the page on which a list arrives from a phone and answers with the list once it is imported. While there is no
 * such page, nothing offers this way.
 */
export const receiveList: (() => Promise<IptvProvider | undefined>) | undefined = undefined

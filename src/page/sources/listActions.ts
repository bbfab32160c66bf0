import { activeProvider, type IptvProvider } from '../../core/catalog'
import { logImport } from '../../core/importLog'
import { replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { bilingual } from '../window/language'
import { windowLayout } from '../window/layout'

type Lists = Pick<AppObjects, 'catalog' | 'imports'>

/** Long enough for a name and two sentences. */
const failureShownMs = 8_000

/** The current list, or the first one if none is active yet. */
export const activeOrFirstProvider = (providers: readonly IptvProvider[]): IptvProvider | undefined =>
  activeProvider(providers) ?? providers[0]

/** True during an import of the current list, or of any list while there is no current one. */
export const isListArriving = ({ catalog, imports }: Lists): boolean =>
  imports.isImporting && [undefined, imports.providerId].includes(catalog.activeProviderId)

/**
 * True if the current list couldn't be imported and nothing of it is stored: phones and tablets show a card for that.
 */
export const isListMissing = ({ catalog, imports }: Lists): boolean =>
  imports.error !== undefined &&
  !imports.isImporting &&
  imports.providerId === catalog.activeProvider?.id &&
  !catalog.overview.hasItems

/** Switches to the list, or shows why that failed. */
export const switchToProvider = (lists: Lists, provider: IptvProvider) =>
  orTell(lists, provider, () => lists.imports.showList(provider))

async function orTell(lists: Lists, provider: IptvProvider, work: () => Promise<boolean>) {
  try {
    if (await work()) return
  } catch (error) {
    logImport(provider.name, error)
  }
  const { error } = lists.imports
  const hasCard = isListMissing(lists) && !windowLayout.layout.tvLayout
  if (error && !hasCard) tellFailure(provider.name, error)
}

function tellFailure(name: string, reason: string) {
  const text = bilingual(`No se pudo cargar «${name}». ${reason}`, `“${name}” could not be loaded. ${reason}`)
  replaceSnackBar(text, { error: true, durationMs: failureShownMs })
}

export async function reloadActiveList(lists: Lists) {
  const provider = activeOrFirstProvider(lists.catalog.providers)
  if (provider) await orTell(lists, provider, () => lists.imports.startImport(provider))
}

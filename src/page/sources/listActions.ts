import { activeProvider, type IptvProvider } from '../../core/catalog'
import { logImport } from '../../core/importLog'
import { replaceSnackBar } from '../ui/routes'
import type { AppObjects } from '../window/AppObjects'
import { bilingual } from '../window/language'
import { windowLayout } from '../window/layout'

type Lists = Pick<AppObjects, 'catalog' | 'imports'>

/** Long enough for a name and two sentences. */
const failureShownMs = 8_000

/** The list in use. Before any has been made the active one, the first stands for it. */
export const activeOrFirstProvider = (providers: readonly IptvProvider[]): IptvProvider | undefined =>
  activeProvider(providers) ?? providers[0]

/** Shows the list from now on, or tells why that can't be. */
export const switchToProvider = (lists: Lists, provider: IptvProvider) =>
  orTell(lists, provider, () => lists.imports.showList(provider))

async function orTell({ catalog, imports }: Lists, provider: IptvProvider, work: () => Promise<boolean>) {
  try {
    if (await work()) return
  } catch (error) {
    logImport(provider.name, error)
  }
  // The shell of phones and tablets has a card for the list in use.
  const hasCard = provider.id === catalog.activeProvider?.id && !windowLayout.layout.tvLayout
  if (imports.error && !hasCard) tellFailure(provider.name, imports.error)
}

function tellFailure(name: string, reason: string) {
  const text = bilingual(`No se pudo cargar «${name}». ${reason}`, `“${name}” could not be loaded. ${reason}`)
  replaceSnackBar(text, { error: true, durationMs: failureShownMs })
}

export async function reloadActiveList(lists: Lists) {
  const provider = activeOrFirstProvider(lists.catalog.providers)
  if (provider) await orTell(lists, provider, () => lists.imports.startImport(provider))
}

import { loadPage, openPage } from '../../ui/routes'

/** Opens the section "DESCUBRIR" as a separate page. Offered for titles that the user's lists don't contain. */
export async function openExplore(): Promise<void> {
  const code = await loadPage(() => import('./AiExploreScreen'))
  if (code) await openPage<void>(close => <code.AiExploreScreen close={close} />)
}

import { loadPage, openPage } from '../../ui/routes'

/** Opens the section "DESCUBRIR" as a separate page. Offered when a title isn't in the active list. */
export async function openExplore(): Promise<void> {
  const code = await loadPage(() => import('./AiExploreScreen'))
  if (code) await openPage<void>(close => <code.AiExploreScreen close={close} />)
}

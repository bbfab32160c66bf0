import { loadPage, openPage } from '../../ui/routes'

/** Opens the section as a separate page, from a title that the lists don't have. */
export async function openExplore(): Promise<void> {
  const code = await loadPage(() => import('./AiExploreScreen'))
  if (code) await openPage<void>(close => <code.AiExploreScreen close={close} />)
}

import { loadPage, openPage } from '../../ui/routes'

/** The section as a page of its own, for who comes from a title that the lists don't have. */
export async function openExplore(): Promise<void> {
  const code = await loadPage(() => import('./AiExploreScreen'))
  if (code) await openPage<void>(close => <code.AiExploreScreen close={close} />)
}

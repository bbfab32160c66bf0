import { openPage } from '../../ui/routes'

/** The section as a page of its own, for who comes from a title that the lists don't have. */
export async function openExplore(): Promise<void> {
  const { AiExploreScreen } = await import('./AiExploreScreen')
  await openPage<void>(close => <AiExploreScreen close={close} />)
}

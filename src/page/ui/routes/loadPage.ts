import { unlessTakenBack } from '../focus'

let isLoading = false

/**
 * Loads the code of a page to open. Returns undefined if nothing should open after all: another page is already loading
 * (a second press), or the viewer has pressed Back in the meantime.
 */
export async function loadPage<Page>(load: () => Promise<Page>): Promise<Page | undefined> {
  if (isLoading) return undefined
  isLoading = true
  try {
    return await unlessTakenBack(load())
  } finally {
    isLoading = false
  }
}

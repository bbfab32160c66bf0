import { unlessTakenBack } from '../focus'

let isLoading = false

/**
 * Gets the code of a page that is to be opened. Undefined when nothing is to be opened after all: another page is on its
 * way already (a second press), or the viewer has pressed Back meanwhile.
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

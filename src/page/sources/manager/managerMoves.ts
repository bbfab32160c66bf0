/** A place on the list page that can have the focus; a number is a list in "Mis listas". */
export type ListPlace = 'back' | 'receive' | 'manual' | 'toggle' | 'explore' | number

export type FormPlace =
  | 'back'
  | 'name'
  | 'm3u'
  | 'xtream'
  | 'url'
  | 'server'
  | 'user'
  | 'password'
  | 'accept'
  | 'commitment'
  | 'formExplore'
  | 'save'

type Arrow = 'up' | 'down' | 'left' | 'right'
type Ways<Place> = { [arrow in Arrow]?: Place | undefined }

interface ListsShown {
  entryCount: number
  expanded: boolean
  canReceive: boolean
}

/** Where an arrow leads on the list page; undefined for the default movement. */
export function nextListPlace(
  from: ListPlace,
  arrow: Arrow,
  { entryCount, expanded, canReceive }: ListsShown,
): ListPlace | undefined {
  const last = entryCount - 1
  const isOpen = expanded && entryCount > 0
  if (typeof from === 'number') {
    // The lists are below each other, but while they expand, the default movement would find other targets closer.
    if (arrow === 'up') return from === 0 ? 'toggle' : from - 1
    if (arrow === 'down') return from === last ? 'explore' : from + 1
    return undefined
  }
  const ways: Record<Exclude<ListPlace, number>, Ways<ListPlace>> = {
    back: { down: canReceive ? 'receive' : 'manual' },
    receive: { down: 'manual' },
    manual: { up: canReceive ? 'receive' : undefined, down: entryCount ? 'toggle' : 'explore' },
    toggle: { up: 'manual', down: isOpen ? 0 : 'explore' },
    explore: { up: isOpen ? last : entryCount ? 'toggle' : 'manual' },
  }
  return ways[from][arrow]
}

interface FormShown {
  isM3u: boolean
  hasBackButton: boolean
  asksForAcceptance: boolean
}

/** Where an arrow leads in the form; undefined for the default movement. */
export function nextFormPlace(
  from: FormPlace,
  arrow: Arrow,
  { isM3u, hasBackButton, asksForAcceptance }: FormShown,
): FormPlace | undefined {
  const firstField = isM3u ? 'url' : 'server'
  const lastField = isM3u ? 'url' : 'password'
  const afterFields = asksForAcceptance ? 'accept' : 'formExplore'
  const ways: Record<FormPlace, Ways<FormPlace>> = {
    back: { down: 'name' },
    name: { up: hasBackButton ? 'back' : undefined, down: 'm3u' },
    m3u: { up: 'name', down: firstField, right: 'xtream' },
    xtream: { up: 'name', down: firstField, left: 'm3u' },
    url: { up: 'm3u', down: afterFields },
    server: { up: 'm3u', down: 'user' },
    user: { up: 'server', down: 'password' },
    password: { up: 'user', down: afterFields },
    accept: { up: lastField, down: 'commitment' },
    commitment: { up: 'accept', down: 'formExplore' },
    formExplore: { up: asksForAcceptance ? 'commitment' : lastField, down: 'save' },
    save: { up: 'formExplore' },
  }
  return ways[from][arrow]
}

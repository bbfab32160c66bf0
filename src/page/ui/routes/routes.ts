import { action, computed, makeObservable, observable, observableShallow, runInAction, when } from 'mobx'
import type { ReactNode } from 'react'
import type { KeyHandler } from '../focus'

/** Closes a page, dialog or sheet. Without a result it counts as dismissed. */
export type Close<Result> = (result?: Result) => void

/** Renders a page, dialog or sheet, which closes itself through `close`. */
export type Render<Result> = (close: Close<Result>) => ReactNode

export interface Fade {
  inMs: number
  outMs: number
}

export const quickFade: Fade = { inMs: 200, outMs: 133 }
export const pageFade: Fade = { inMs: 220, outMs: 147 }
export const reversibleFade: Fade = { inMs: 220, outMs: 180 }

const dialogFade: Fade = { inMs: 180, outMs: 120 }
const slide: Fade = { inMs: 260, outMs: 173 }

interface OverlayOptions {
  /** Lets the user close a dialog or sheet by tapping outside it, and a sheet by pulling it down. On by default. */
  dismissible?: boolean
  /** Doesn't dim what is behind. */
  clearBarrier?: boolean
  /** Name for screen readers. */
  label?: string
}

export interface SheetOptions extends OverlayOptions {
  /** Radius of the two top corners, in pixels. */
  radius?: number
  background?: string
}

export type RouteKind = 'page' | 'dialog' | 'sheet'

interface PageOptions {
  fade?: Fade
  /** Gets the keys that nothing on the page has used, except Back. */
  onKey?: KeyHandler
}

export interface RouteLook extends SheetOptions, PageOptions {
  fade: Fade
}

export class Route {
  closing = false
  /** The page has fully appeared: whatever is below no longer needs rendering. */
  settled = false
  /** The page that this one replaces. It stays open until this one covers it. */
  replaces: Route | undefined
  private finish: () => void = () => {}
  readonly closed = new Promise<void>(resolve => (this.finish = resolve))

  constructor(
    readonly id: number,
    readonly kind: RouteKind,
    readonly look: RouteLook,
    readonly render: () => ReactNode,
  ) {
    makeObservable(this, { closing: observable, settled: observable, settle: action })
  }

  settle() {
    this.settled = true
  }

  /** Resolves `closed`. Called when the page below is visible and has its focus back. */
  reportClosed() {
    this.finish()
  }
}

/** Everything above the first page, lowest first. Closing routes stay until they have faded out. */
class RouteStack {
  routes: Route[] = []
  private lastId = 0
  private readonly backListeners = new Set<() => void>()

  constructor() {
    makeObservable(this, { routes: observableShallow, top: computed, covering: computed })
  }

  /** Index of the topmost page that hides everything below it, or -1. */
  get covering(): number {
    return this.routes.findLastIndex(({ kind, settled, closing }) => kind === 'page' && settled && !closing)
  }

  get top(): Route | undefined {
    return this.routes.findLast(route => !route.closing)
  }

  async open<Result>(kind: RouteKind, look: RouteLook, render: Render<Result>): Promise<Result | undefined> {
    let answer: Result | undefined
    const route: Route = new Route(++this.lastId, kind, look, () => render(close))
    const close: Close<Result> = result => {
      if (route.closing) return
      answer = result
      this.close(route)
    }
    runInAction(() => this.routes.push(route))
    await route.closed
    return answer
  }

  /** Closes the route, everything above it, and the page that it is still replacing, if any. */
  close(route: Route) {
    if (route.closing) return
    let lowest = route
    while (lowest.replaces) lowest = lowest.replaces
    this.end(this.routes.slice(this.routes.indexOf(lowest)))
  }

  /** Closes the replaced page, and everything opened on it, once the replacement covers it. */
  replace(replaced: Route, replacement: Route) {
    replacement.replaces = replaced
    when(
      () => replacement.settled,
      () => {
        replacement.replaces = undefined
        if (!replaced.closing)
          this.end(this.routes.slice(this.routes.indexOf(replaced), this.routes.indexOf(replacement)))
      },
    )
  }

  private end(ending: Route[]) {
    runInAction(() => {
      for (const each of ending) each.closing = true
    })
    for (const each of ending) setTimeout(() => runInAction(() => this.drop(each)), each.look.fade.outMs)
  }

  closeByBack(route: Route) {
    if (route.closing) return
    this.close(route)
    for (const listener of this.backListeners) listener()
  }

  closeAll() {
    const lowest = this.routes.find(route => !route.closing)
    if (lowest) this.close(lowest)
  }

  onClosedByBack(listener: () => void): () => void {
    this.backListeners.add(listener)
    return () => void this.backListeners.delete(listener)
  }

  private drop(route: Route) {
    route.reportClosed()
    const index = this.routes.indexOf(route)
    if (index >= 0) this.routes.splice(index, 1)
  }
}

export const routeStack = new RouteStack()

/** Opens a full page and waits for its result; undefined if it closed without one, for example with Back. */
export function openPage<Result>(
  render: Render<Result>,
  { fade = quickFade, ...options }: PageOptions = {},
): Promise<Result | undefined> {
  return routeStack.open('page', { fade, ...options }, render)
}

/** Opens a page in place of the current one, which closes without a result. */
export function replacePage<Result>(
  render: Render<Result>,
  { fade = quickFade, ...options }: PageOptions = {},
): Promise<Result | undefined> {
  const replaced = routeStack.routes.findLast(route => route.kind === 'page' && !route.closing)
  const result = routeStack.open('page', { fade, ...options }, render)
  if (replaced) routeStack.replace(replaced, routeStack.top!)
  return result
}

/** Whether there is another page above the first one. Observable. */
export const isFirstPageCovered = (): boolean =>
  routeStack.routes.some(({ kind, closing }) => kind === 'page' && !closing)

/** Whether the first page is completely hidden, because another one has fully appeared. Observable. */
export const isFirstPageHidden = (): boolean => routeStack.covering >= 0

/** Closes everything above the first page. */
export const closeToFirstPage = (): void => routeStack.closeAll()

/** Opens a dialog in the middle of the screen and waits for its result; undefined if it was dismissed. */
export function openDialog<Result>(
  render: Render<Result>,
  options: OverlayOptions = {},
): Promise<Result | undefined> {
  return routeStack.open('dialog', { fade: dialogFade, ...options }, render)
}

export function openSheet<Result>(
  render: Render<Result>,
  options: SheetOptions = {},
): Promise<Result | undefined> {
  return routeStack.open('sheet', { fade: slide, ...options }, render)
}

/**
 * Calls the listener each time Back has closed a page, dialog or sheet, until the returned function is called. If the
 * TV shell has been asked to ignore the next Back press, this tells it that the press has already happened, so that it
 * handles the following one as usual.
 */
export const onClosedByBack = (listener: () => void): (() => void) => routeStack.onClosedByBack(listener)

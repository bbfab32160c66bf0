import { observer } from 'mobx-react-lite'
import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { bilingual } from '../../window/language'
import { openSection } from '../../window/SectionScope'
import { FocusNode, FocusScope, type KeyPress, listenToRemote, onKeys } from '../focus'
import { returnFocusTo } from '../focus/dispatch'
import { ScreenKeyboard } from '../keyboard/ScreenKeyboard'
import { MouseRows } from '../mouse/MouseRows'
import { PageFailure } from './PageFailure'
import { PageGuard } from './PageGuard'
import styles from './RouteHost.module.css'
import { type Route, routeStack } from './routes'
import { SnackBarHost } from './SnackBarHost'
import { sheetDrag } from './sheetDrag'
import { replaceSnackBar } from './snackBar'
import { RouteContext } from './useLeaving'

/** Shows the first page and everything opened above it. Each window has exactly one, around all its screens. */
export const RouteHost = observer(({ children }: { children: ReactNode }) => {
  const [firstPage] = useState(() => new FocusNode('first_page'))
  const { routes, top, covering } = routeStack
  const nodes = useRef(new Map<Route, FocusNode>()).current

  useLayoutEffect(listenToRemote, [])
  const topNode = top ? nodeOf(nodes, top) : firstPage
  useLayoutEffect(() => {
    returnFocusTo(topNode)
    for (const route of routeStack.routes) if (route.closing) route.reportClosed()
  }, [topNode])

  return (
    <>
      <FocusScope
        node={firstPage}
        data-layer
        className={styles.page}
        onKey={onKeys({ find: () => openSection('search') })}
        inert={top !== undefined}
        hidden={covering >= 0}
      >
        <PageGuard
          fallback={retry => (
            <div className={styles.failure}>
              <PageFailure retry={retry} />
            </div>
          )}
        >
          {children}
        </PageGuard>
      </FocusScope>
      {routes.map((route, index) => (
        <RouteLayer
          key={route.id}
          route={route}
          node={nodeOf(nodes, route)}
          inert={route !== top}
          hidden={index < covering}
        />
      ))}
      <MouseRows />
      <ScreenKeyboard />
      <SnackBarHost />
    </>
  )
})

function nodeOf(nodes: Map<Route, FocusNode>, route: Route): FocusNode {
  const node = nodes.get(route) ?? new FocusNode(`${route.kind}_${route.id}`)
  nodes.set(route, node)
  return node
}

interface LayerProps {
  route: Route
  node: FocusNode
  inert: boolean
  hidden: boolean
}

const RouteLayer = observer(({ route, node, inert, hidden }: LayerProps) => {
  const { kind, look, closing } = route
  const [content] = useState(() => (
    <PageGuard fallback={() => null} onFailure={() => reportFailure(route)}>
      <RouteContext value={route}>{route.render()}</RouteContext>
    </PageGuard>
  ))
  // Marks the page as settled when it has faded in. The time counts from when the page is drawn, which takes a while on
  // a slow device.
  useEffect(() => {
    const fading = setTimeout(() => route.settle(), look.fade.inMs)
    return () => clearTimeout(fading)
  }, [route, look])
  const onKey = (press: KeyPress) => {
    if (press.key !== 'back') return look.onKey?.(press) ?? false
    if (press.phase === 'down') routeStack.closeByBack(route)
    return true
  }
  const isDismissible = kind !== 'page' && look.dismissible !== false
  const dismiss = () => isDismissible && routeStack.close(route)
  const [drag] = useState(() => (kind === 'sheet' && isDismissible ? sheetDrag(dismiss) : {}))
  const style = {
    '--in': `${look.fade.inMs}ms`,
    '--out': `${look.fade.outMs}ms`,
    '--sheet-radius': `${look.radius ?? 20}px`,
    '--sheet-background': look.background,
  } as CSSProperties

  return (
    <FocusScope
      node={node}
      data-layer
      data-closing={closing || undefined}
      className={styles[kind]}
      style={style}
      inert={inert}
      hidden={hidden}
      onKey={onKey}
      {...(kind === 'page' ? {} : { role: 'dialog', 'aria-modal': true, 'aria-label': look.label })}
    >
      {kind === 'page' ? (
        content
      ) : (
        <>
          <div className={`${styles.barrier} ${look.clearBarrier ? styles.clear : ''}`} onClick={dismiss} />
          <div className={styles.panel} {...drag}>
            {content}
          </div>
        </>
      )}
    </FocusScope>
  )
})

function reportFailure(route: Route) {
  routeStack.close(route)
  replaceSnackBar(bilingual('No se ha podido mostrar', 'It could not be shown'), { error: true })
}

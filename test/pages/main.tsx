/*
 * Starts the test page that the address names, after setting up the window's layout, and gives it
 * the shared in-memory objects and a host for routes.
 */
import '../../src/page/window/theme/theme.css'
import { type ComponentType, createElement } from 'react'
import { createRoot } from 'react-dom/client'
import { RouteHost } from '../../src/page/ui/routes'
import { AppObjectsContext } from '../../src/page/window/AppObjects'
import { followWindowLayout, windowLayout } from '../../src/page/window/layout'
import { Controls } from './controls'
import { Cells, LongGrid, Rows } from './lists'
import { Manager, objects, WaysToLists } from './manager'
import { TwoPlayers } from './players'
import { Playing } from './playing'
import { Screen, Writing } from './screen'
import { Shell } from './shell'

/**
 * The keys are the values that `page` can have in the address, apart from `Playing`, which is
 * chosen below. A new page can't be opened until it is listed here.
 */
const pages: Record<string, ComponentType> = {
  Cells,
  Controls,
  LongGrid,
  Manager,
  Rows,
  Screen,
  Shell,
  TwoPlayers,
  WaysToLists,
  Writing,
}

const query = new URLSearchParams(location.search)
// Only the presence of `tv` counts, so `?page=Rows&tv` is enough.
windowLayout.setTvDevice(query.has('tv'))
followWindowLayout()
const name = query.get('page')!
createRoot(document.getElementById('root')!).render(
  name === 'Playing'
    ? createElement(Playing) // with the device's own objects
    : createElement(
        AppObjectsContext,
        { value: objects },
        createElement(RouteHost, null, createElement(pages[name]!)),
      ),
)

import '../../src/page/app/theme/theme.css'
import { type ComponentType, createElement } from 'react'
import { createRoot } from 'react-dom/client'
import { followWindowLayout, windowLayout } from '../../src/page/app/layout'
import { RouteHost } from '../../src/page/ui/routes'
import * as focus from './focus'
import * as lists from './lists'

/** One page for each subject, chosen by `?page=`; `tv` makes the window a TV device. */
const pages: Record<string, ComponentType> = { ...focus, ...lists }

const query = new URLSearchParams(location.search)
windowLayout.setTvDevice(query.has('tv'))
followWindowLayout()
createRoot(document.getElementById('root')!).render(
  createElement(RouteHost, null, createElement(pages[query.get('page')!]!)),
)

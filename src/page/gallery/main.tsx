import '../window/theme/theme.css'
import { createRoot } from 'react-dom/client'
import { memoryPreferences } from '../../core/preferences'
import { RouteHost } from '../ui/routes'
import { LocaleController } from '../window/language'
import { followWindowLayout, windowLayout } from '../window/layout'
import { ColorPresetController } from '../window/theme/ColorPresetController'
import { Blocks } from './Blocks'
import { Stage } from './Stage'

/**
 * Without the query parameter `device`, the page shows `Stage`, which loads the page again in a frame of the chosen
 * device's size. With it, the page shows `Blocks`, laid out for the actual size of the frame or window.
 */
const query = new URLSearchParams(location.search)
const device = query.get('device')
const preferences = memoryPreferences({
  app_color_preset_v1: query.get('preset') ?? 'quorClassic',
  app_locale: query.get('language') ?? 'es',
})

windowLayout.setTvDevice(device === 'tv')
followWindowLayout()
new LocaleController(preferences).load()
await new ColorPresetController(preferences).load()

createRoot(document.getElementById('root')!).render(
  device ? (
    <RouteHost>
      <Blocks only={query.get('section')} />
    </RouteHost>
  ) : (
    <Stage />
  ),
)

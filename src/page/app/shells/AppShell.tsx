import { useState } from 'react'
import { useDeviceLayout } from '../../window/layout'
import { MainShell } from './MainShell'
import type { ShellPlace } from './sections'
import { TvShell } from './TvShell'
import { useCatalogRestore } from './useCatalogRestore'

/** The player itself, in the frame that fits the window. A window that changes its form keeps the section. */
export const AppShell = () => {
  const { tvLayout } = useDeviceLayout()
  const [place] = useState<ShellPlace>({})
  useCatalogRestore()
  return tvLayout ? <TvShell place={place} /> : <MainShell place={place} />
}

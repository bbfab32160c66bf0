import { useEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'

/** Says why a home has no titles to show on top. */
export function useMissingTitles(): string {
  const { device } = useAppObjects()
  const [hasKey, setHasKey] = useState(true)
  useEffect(() => {
    void device.discovery.hasMetadataKey().then(setHasKey, () => {})
  }, [device])
  return hasKey ? 'No hay contenido destacado' : 'Sin clave de TMDB no hay contenido destacado'
}

import { useEffect, useState } from 'react'
import { StateMessage } from '../ui/states/StateMessage'
import { useAppObjects } from '../window/AppObjects'

/** Where a home has no large titles to show. */
export const NoFeaturedTitles = () => {
  const { device } = useAppObjects()
  const [hasKey, setHasKey] = useState(true)
  useEffect(() => {
    void device.discovery.hasMetadataKey().then(setHasKey, () => {})
  }, [device])
  return hasKey ? (
    <StateMessage icon="offline" title="No hay contenido destacado" />
  ) : (
    <StateMessage icon="movie" title="No hay contenido destacado" text="Falta la clave de TMDB" />
  )
}

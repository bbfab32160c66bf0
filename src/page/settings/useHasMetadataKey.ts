import { useEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'

/** False once it is known that nothing can be asked of the metadata service. */
export function useHasMetadataKey(): boolean {
  const { device } = useAppObjects()
  const [hasKey, setHasKey] = useState(true)
  useEffect(() => {
    void device.discovery.hasMetadataKey().then(setHasKey, () => {})
  }, [device])
  return hasKey
}

import { useEffect, useState } from 'react'
import { useAppObjects } from '../window/AppObjects'

/** False once it is known that the metadata service can't be used. */
export function useHasMetadataKey(): boolean {
  const { device } = useAppObjects()
  const [hasKey, setHasKey] = useState(true)
  useEffect(() => {
    void device.discovery.hasMetadataKey().then(setHasKey, () => {})
  }, [device])
  return hasKey
}

import { useAppObjects } from '../../window/AppObjects'
import { useAnswer } from '../useAnswer'

/** The device's id, or a message to show while it loads or if loading fails. */
export function useDeviceIdText(): string {
  const { device } = useAppObjects()
  const id = useAnswer(async () => (await device.platform.profile()).id, 'Error al obtener ID')
  return id ?? 'Cargando...'
}

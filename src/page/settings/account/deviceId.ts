import { useAppObjects } from '../../window/AppObjects'
import { useAnswer } from '../useAnswer'

/** As the settings show it, also while it isn't known. */
export function useDeviceIdText(): string {
  const { device } = useAppObjects()
  const id = useAnswer(async () => (await device.platform.profile()).id, 'Error al obtener ID')
  return id ?? 'Cargando...'
}

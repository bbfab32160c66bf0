import { useAppObjects } from '../../window/AppObjects'
import { useAnswer } from '../useAnswer'

/** Text for the settings, including a placeholder until the id is known. */
export function useDeviceIdText(): string {
  const { device } = useAppObjects()
  const id = useAnswer(async () => (await device.platform.profile()).id, 'Error al obtener ID')
  return id ?? 'Cargando...'
}

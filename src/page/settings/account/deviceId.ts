import { useAppObjects } from '../../window/AppObjects'
import { useAnswer } from '../useAnswer'

/** The device's id as text, or a placeholder until it is known. */
export function useDeviceIdText(): string {
  const { device } = useAppObjects()
  const id = useAnswer(async () => (await device.platform.profile()).id, 'Error al obtener ID')
  return id ?? 'Cargando...'
}

import { replaceSnackBar } from '../ui/routes'

/** The model was asked too often. */
export const tellToWait = (seconds: number): void =>
  replaceSnackBar(`Demasiadas peticiones. Espera ${seconds}s.`, {
    icon: 'waiting',
    durationMs: 1000 * Math.max(2, Math.min(seconds, 10)),
  })

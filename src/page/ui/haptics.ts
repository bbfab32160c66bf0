/** A short tick under the finger, where the device can do it. */
export const hapticLight = (): void => void navigator.vibrate?.(10)

export const hapticMedium = (): void => void navigator.vibrate?.(25)

/** Something else was chosen. */
export const hapticSelection = (): void => void navigator.vibrate?.(5)

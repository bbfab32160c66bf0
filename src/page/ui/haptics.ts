/** A short vibration, if the device supports it. Tests may run without `navigator`. */
export const hapticLight = (): void => void globalThis.navigator?.vibrate?.(10)

export const hapticMedium = (): void => void globalThis.navigator?.vibrate?.(25)

/** The weakest vibration, for minor actions such as Cancel or "show more". */
export const hapticSelection = (): void => void globalThis.navigator?.vibrate?.(5)

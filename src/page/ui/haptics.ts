/** A short tick under the finger, where the device can do it; tests have no such thing. */
export const hapticLight = (): void => void globalThis.navigator?.vibrate?.(10)

export const hapticMedium = (): void => void globalThis.navigator?.vibrate?.(25)

/** Something else was chosen. */
export const hapticSelection = (): void => void globalThis.navigator?.vibrate?.(5)

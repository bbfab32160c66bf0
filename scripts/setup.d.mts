export const firestoreEmulator: string | undefined
export const hasSoundServer: boolean

export const firestoreEmulator: string | undefined

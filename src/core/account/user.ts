/** The user signed in on this device. */
export interface User {
  uid: string
  email: string | null
}

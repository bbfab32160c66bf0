/** A user of the account service, such as the one signed in on this device. */
export interface User {
  uid: string
  email: string | null
}

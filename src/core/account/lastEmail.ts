/** Preference: the last email address used to sign in on this device. Empty if that was at another service. */
export const lastEmailKey = 'login_last_email'

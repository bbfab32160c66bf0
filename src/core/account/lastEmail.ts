/** Preference: the last email address used to sign in on this device. Empty if only another service knows it. */
export const lastEmailKey = 'login_last_email'

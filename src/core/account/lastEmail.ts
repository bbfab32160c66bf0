/** Preference: who signed in on this device last. Empty where only another service knows him. */
export const lastEmailKey = 'login_last_email'

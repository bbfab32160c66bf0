/**
 * Preference: the email address last used on this device to sign in to the current account service. Empty if there is
 * none.
 */
export const lastEmailKey = 'login_last_email'

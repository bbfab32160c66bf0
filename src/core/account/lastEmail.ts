/**
 * Preference: the email address last used on this device to sign in to the current account service with a password.
 * Missing if nobody has signed in that way yet; empty if people have only done so at other services.
 */
export const lastEmailKey = 'login_last_email'

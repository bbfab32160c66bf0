/**
 * Preference: the email address last used on this device to sign in to the current account service. Missing if nobody
 * has signed in yet; empty if people have only signed in to other services.
 */
export const lastEmailKey = 'login_last_email'

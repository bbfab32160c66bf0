/**
 * Preference: the email address last used on this device to sign in or register with a password at the current account
 * service. Empty if that has only happened at other services; missing if it has never happened, or if the account was
 * deleted afterwards.
 */
export const lastEmailKey = 'login_last_email'

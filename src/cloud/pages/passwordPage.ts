/*
 * Lets a user choose a new password with the token from a reset link. The link opens the form,
 * which carries the token in a hidden field and posts it back to the same address. Each request
 * checks the token first, then compares the two entries, and only then lets `resets.finish` change
 * the password. Mistakes show the form again with a message, while a link that no longer counts
 * shows just a hint to ask for another.
 */
import { isCloudError } from '../../core/account/cloudError'
import { authErrorMessage } from '../../core/account/errorMessages'
import type { PasswordResets } from '../accounts/passwordResets'
import { escaped, framed } from './frame'
import type { Page, PageRequest } from './server'

const texts = {
  es: {
    title: 'Nueva contraseña',
    password: 'Contraseña nueva',
    repeated: 'Repite la contraseña',
    save: 'Guardar',
    tooShort: authErrorMessage({ code: 'weak-password' }),
    different: 'Las contraseñas no coinciden.',
    done: 'Tu contraseña está cambiada. Ya puedes entrar con ella en el reproductor.',
    over: 'Este enlace ya no vale. Pide uno nuevo en el reproductor con «¿Olvidaste tu contraseña?».',
  },
  en: {
    title: 'New password',
    password: 'New password',
    repeated: 'Repeat the password',
    save: 'Save',
    tooShort: 'The password needs at least 6 characters.',
    different: 'The passwords differ.',
    done: 'Your password is changed. You can sign in with it in the player now.',
    over: 'This link doesn’t count any more. Ask for a new one in the player.',
  },
}

/** The page that a password reset link leads to. */
export function passwordPage(resets: PasswordResets) {
  return async ({ fields, isForm, language }: PageRequest): Promise<Page> => {
    const told = texts[language]
    const token = fields.get('token') ?? ''
    // Signing in trims passwords, so this must do the same.
    const [password, repeated] = ['password', 'repeated'].map(name => (fields.get(name) ?? '').trim())
    const page = (content: string, status?: number) => ({
      status,
      html: framed(language, told.title, content),
    })
    // Both password fields come back empty after a mistake; the token alone is filled in again,
    // since the next attempt needs it.
    const form = (problem?: string) => `
      ${problem ? `<p role="alert">${problem}</p>` : ''}
      <form method="post" action="/password">
        <input type="hidden" name="token" value="${escaped(token)}">
        <label for="password">${told.password}</label>
        <input id="password" name="password" type="password" autocomplete="new-password" required autofocus>
        <label for="repeated">${told.repeated}</label>
        <input id="repeated" name="repeated" type="password" autocomplete="new-password" required>
        <button>${told.save}</button>
      </form>`

    // Applies to opening the page and to submitting it, so nobody types a password for a link that
    // is already over.
    if (!resets.isOpen(token)) return page(`<p>${told.over}</p>`, 410)
    if (!isForm) return page(form())
    // Compares the trimmed entries, so a stray space at the end of one of them isn't a difference.
    // Nothing has been changed at this point.
    if (password !== repeated) return page(form(told.different), 400)
    try {
      // The link can stop counting between the check above and this call, for example if the form
      // is sent twice. The result, not the earlier check, therefore decides which message appears.
      const isChanged = await resets.finish(token, password!)
      return page(`<p>${isChanged ? told.done : told.over}</p>`)
    } catch (error) {
      // The service decides which passwords are too weak, and the user can try another in the same
      // form. Other errors are left to the server.
      if (isCloudError(error) && error.code === 'weak-password') return page(form(told.tooShort), 400)
      throw error
    }
  }
}

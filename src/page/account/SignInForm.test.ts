/*
 * Drives a real `SignInForm` with fake services and checks what it reports, stores and sends.
 * `openForm` builds the form, marks it as shown and collects errors and notices in one list,
 * `told`, so tests can compare their order. Account calls succeed by default, and a test makes
 * single calls fail with the mocks' `Once` methods. The tests cover validation, the sign-out
 * reason, registration, mode changes and failures.
 */
import { expect, test, vi } from 'vitest'
import { CloudError } from '../../core/account/cloudError'
import type { User } from '../../core/account/user'
import { memoryPreferences, type Preferences } from '../../core/preferences'
import type { DeviceProfile, PasswordLinkPlace } from '../../device/api'
import { SignInForm } from './SignInForm'

const vera: User = { uid: 'vera', email: 'vera@correo.example' }
/**
 * This manufacturer makes `offersGoogle` false once the profile is read. `continueWithGoogle`
 * doesn't consult that getter, so the tests can still call it.
 */
const device: DeviceProfile = { id: 'set-7', isTvDevice: true, manufacturer: 'Amazon', locale: 'es-ES' }

interface Setting {
  profile?: Promise<DeviceProfile>
  preferences?: Preferences
  farewell?: string
}

function openForm(setting: Setting = {}) {
  // `preferences` can be handed from one form to the next, to act as two visits on the same
  // device.
  const { profile = Promise.resolve(device), preferences = memoryPreferences(), farewell = null } = setting
  const told: string[] = []
  const account = {
    farewell: async () => farewell,
    signInWithEmail: vi.fn(async () => vera),
    registerWithEmail: vi.fn(async () => vera),
    sendPasswordResetEmail: vi.fn(async (): Promise<PasswordLinkPlace> => 'mail'),
    signInWithGoogle: vi.fn(async (): Promise<User | null> => vera),
  }
  const form = new SignInForm({
    account,
    profile: () => profile,
    preferences,
    hasGoogleSignIn: true,
    showAccountPicker: async () => {},
    showError: message => told.push(message),
    showNotice: message => told.push(message),
  })
  // Without this call, the form would swallow the results of requests, and only validation
  // problems would reach `told`.
  const leave = form.show()
  // The confirmation defaults to the password, so a registration passes the comparison unless a
  // test gives another one.
  const fill = (email: string, password: string, confirmation = password) => {
    form.setEmail(email)
    form.setPassword(password)
    form.setConfirmation(confirmation)
  }
  return { form, fill, account, preferences, told, leave }
}

// The columns are mode, email, password, confirmation and the expected message. Only the first
// problem is reported: "corta" has 5 characters and also differs from "otra", but the length is
// checked first. The trailing space in "secreto " counts, because passwords are compared
// untrimmed.
test.each([
  ['signing in', '', '', '', 'Introduce un email válido.'],
  ['signing in', 'vera', 'secreto', '', 'Introduce un email válido.'],
  ['signing in', 'vera@correo', '', '', 'Introduce tu contraseña.'],
  ['registering', 'vera@correo', 'corta', 'otra', 'La contraseña debe tener al menos 6 caracteres.'],
  ['registering', 'vera@correo', 'secreto', 'secreto ', 'Las contraseñas no coinciden.'],
])('%s with "%s", "%s", "%s": %s', async (mode, email, password, confirmation, message) => {
  const { form, fill, told, account } = openForm()
  form.chooseMode(mode === 'signing in')
  fill(email, password, confirmation)
  await form.submitEmailAuth()
  expect(told).toEqual([message])
  expect(account.signInWithEmail).not.toHaveBeenCalled()
  expect(account.registerWithEmail).not.toHaveBeenCalled()
})

test('keeps the reason for a remote sign-out on screen until the user signs in, whatever else is reported', async () => {
  const farewell = 'Tu sesión ha terminado. Vuelve a entrar.'
  const { form, told } = openForm({ farewell })
  // The constructor starts loading the reason without waiting for it, so it arrives a little
  // later.
  await vi.waitFor(() => expect(form.farewell).toBe(farewell))
  await form.submitEmailAuth()
  expect([form.farewell, told]).toEqual([farewell, ['Introduce un email válido.']])
})

test('a registration waits for the device id, and the next form greets the user', async () => {
  // The promise executor runs at once, so `tell` is already the real resolver when `openForm`
  // returns.
  let tell: (profile: DeviceProfile) => void = () => {}
  const { form, fill, account, preferences } = openForm({
    profile: new Promise(resolve => {
      tell = resolve
    }),
  })
  form.chooseMode(false)
  fill(' vera@correo.example ', 'secreto')
  // Not awaited, because it can't finish before `tell` delivers the device id. The form is locked
  // as soon as the call returns its promise.
  const submitted = form.submitEmailAuth()
  // This call and the Google one must both be dropped, since an action is already running.
  void form.submitEmailAuth()
  void form.continueWithGoogle()
  expect([form.busy, form.canSubmit]).toEqual([true, false])
  tell(device)
  await submitted
  // A single entry proves that the second submission was dropped. The address arrives without its
  // surrounding spaces, and the id is the one that came late.
  expect(account.registerWithEmail.mock.calls).toEqual([['vera@correo.example', 'secreto', 'set-7']])
  expect(account.signInWithGoogle).not.toHaveBeenCalled()

  // The new form reads the saved address in its constructor, so it can be checked without waiting.
  const { form: next } = openForm({ preferences })
  expect(next).toMatchObject({
    lastEmail: 'vera@correo.example',
    email: 'vera@correo.example',
    isLogin: true,
  })
})

test('switching modes keeps everything typed except the confirmation', () => {
  const { form, fill } = openForm()
  form.chooseMode(false)
  fill('vera@correo', 'secreto')
  // Registration is already chosen, so this must not clear the confirmation. Only the real change
  // below does.
  form.chooseMode(false)
  expect(form.confirmation).toBe('secreto')
  form.chooseMode(true)
  expect(form).toMatchObject({ email: 'vera@correo', password: 'secreto', confirmation: '' })
})

test('shows why signing in failed, and unlocks the form', async () => {
  const { form, fill, account, told, leave } = openForm()
  fill('vera@correo', 'secreto')
  // An auth error gets the message for its code, while the plain error after it gets the general
  // text of the action. Each later attempt also proves that the one before it unlocked the form,
  // or it would have been ignored.
  account.signInWithEmail.mockRejectedValueOnce(new CloudError('auth', 'wrong-password'))
  await form.submitEmailAuth()
  account.signInWithEmail.mockRejectedValueOnce(new Error('socket closed'))
  await form.submitEmailAuth()
  // No user and no error means that the user cancelled.
  account.signInWithGoogle.mockResolvedValueOnce(null)
  await form.continueWithGoogle()
  account.signInWithGoogle.mockRejectedValueOnce(new Error('DEVELOPER_ERROR'))
  await form.continueWithGoogle()
  await form.sendPasswordReset()
  expect(told).toEqual([
    'Contraseña incorrecta.',
    'No pudimos completar el acceso. Inténtalo de nuevo.',
    'Acceso con Google cancelado.',
    'Google Sign-In no está configurado correctamente (SHA-1/OAuth).',
    'Te enviamos un correo de recuperación a vera@correo',
  ])

  account.signInWithEmail.mockRejectedValueOnce(new Error('socket closed'))
  const late = form.submitEmailAuth()
  // The form leaves the screen while the request is pending. Its failure must add no sixth
  // message, but must still unlock the form.
  leave()
  await late
  expect([told.length, form.busy]).toEqual([5, false])
})

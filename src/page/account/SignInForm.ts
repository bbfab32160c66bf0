import { makeAutoObservable, runInAction } from 'mobx'
import { isAuthError } from '../../core/account/cloudError'
import { authErrorMessage, googleSignInErrorMessage } from '../../core/account/errorMessages'
import { lastEmailKey } from '../../core/account/lastEmail'
import { log } from '../../core/log'
import { type Preferences, textPreference } from '../../core/preferences'
import type { AuthService, DeviceProfile, PasswordLinkPlace } from '../../device/api'

const shortestPassword = 6

export interface SignInServices {
  account: Pick<
    AuthService,
    'farewell' | 'signInWithEmail' | 'registerWithEmail' | 'sendPasswordResetEmail' | 'signInWithGoogle'
  >
  profile(): Promise<DeviceProfile>
  preferences: Preferences
  /** Without a client for it there is no way in with such an account. */
  hasGoogleSignIn: boolean
  showAccountPicker(address: string): Promise<void>
  showError(message: string): void
  showNotice(message: string): void
}

const longestWayInMs = 10_000

const resetNotices: Record<PasswordLinkPlace, (email: string) => string> = {
  mail: email => `Te enviamos un correo de recuperación a ${email}`,
  thisTerminal: () =>
    'El enlace para la nueva contraseña está en la terminal donde arrancó este reproductor.',
  serviceTerminal: () =>
    'El enlace para la nueva contraseña está en la terminal del servicio de cuentas: pídelo a quien lo lleva.',
}

/** What is typed into the sign-in, and what its buttons do. Whoever follows the user takes the screen away afterwards. */
export class SignInForm {
  email = ''
  password = ''
  confirmation = ''
  /** Otherwise an account is being made. */
  isLogin = true
  /** What was asked for last and isn't done yet. After a sign-in it stays: the next screen is on its way. */
  running?: 'email' | 'google' | 'reset' = undefined
  /** Who signed in on this device last. */
  lastEmail: string | undefined = undefined
  /** Why the last user has to sign in again, where that wasn't his own doing. */
  farewell: string | undefined = undefined
  /** Its sets have no account picker. */
  private isAmazonDevice = false
  #deviceId = ''
  #isShown = false
  readonly #services: SignInServices
  readonly #deviceRead: Promise<void>

  constructor(services: SignInServices) {
    this.#services = services
    makeAutoObservable(this, {}, { autoBind: true })
    this.#deviceRead = this.readDevice()
    void this.readFarewell()
    const lastEmail = textPreference(services.preferences, lastEmailKey)?.trim()
    this.lastEmail = lastEmail || undefined
    this.email = lastEmail ?? ''
    // Somebody who has used the player, but is new to this service.
    if (lastEmail === '') this.isLogin = false
  }

  get offersGoogle(): boolean {
    return this.#services.hasGoogleSignIn && !this.isAmazonDevice
  }

  get busy(): boolean {
    return this.running !== undefined
  }

  /** Everything that is needed has been typed. */
  get canSubmit(): boolean {
    return !this.busy && this.email.trim() !== '' && this.password !== ''
  }

  /** The answer takes the form off the screen again: what ends later says nothing any more. */
  show(): () => void {
    this.#isShown = true
    return () => {
      this.#isShown = false
    }
  }

  setEmail(email: string) {
    this.email = email
  }

  setPassword(password: string) {
    this.password = password
  }

  setConfirmation(confirmation: string) {
    this.confirmation = confirmation
  }

  chooseMode(isLogin: boolean) {
    if (isLogin === this.isLogin) return
    this.isLogin = isLogin
    this.confirmation = ''
  }

  async submitEmailAuth() {
    const problem = this.findProblem()
    if (problem) return this.#services.showError(problem)
    await this.whileBusy(
      'email',
      () => this.signInOrRegister(),
      () => 'No pudimos completar el acceso. Inténtalo de nuevo.',
    )
  }

  async sendPasswordReset() {
    const email = this.email.trim()
    if (!email.includes('@')) {
      return this.#services.showError('Introduce un email válido para recuperar la contraseña.')
    }
    await this.whileBusy(
      'reset',
      async () => {
        const place = await this.#services.account.sendPasswordResetEmail(email)
        if (this.#isShown) this.#services.showNotice(resetNotices[place](email))
        return false
      },
      () => 'No pudimos enviar el correo de recuperación.',
    )
  }

  async continueWithGoogle() {
    const { account, showAccountPicker } = this.#services
    await this.whileBusy(
      'google',
      async () => {
        const user = await account.signInWithGoogle(this.#deviceId, showAccountPicker)
        if (!user && this.#isShown) this.#services.showError('Acceso con Google cancelado.')
        return Boolean(user)
      },
      googleSignInErrorMessage,
    )
  }

  /** Who was signed out from elsewhere would wonder why he stands here. */
  private async readFarewell() {
    const farewell = await this.#services.account.farewell().catch(() => null)
    runInAction(() => (this.farewell = farewell ?? undefined))
  }

  private findProblem(): string | undefined {
    const { email, password, confirmation } = this
    if (!email.includes('@')) return 'Introduce un email válido.'
    if (!password) return 'Introduce tu contraseña.'
    if (this.isLogin) return undefined
    if (password.length < shortestPassword) return 'La contraseña debe tener al menos 6 caracteres.'
    if (password !== confirmation) return 'Las contraseñas no coinciden.'
    return undefined
  }

  private async signInOrRegister() {
    const { account } = this.#services
    const { password, isLogin } = this
    const email = this.email.trim()
    await this.#deviceRead
    if (isLogin) await account.signInWithEmail(email, password)
    else await account.registerWithEmail(email, password, this.#deviceId)
    await this.rememberEmail(email)
    return true
  }

  private async rememberEmail(email: string) {
    runInAction(() => {
      this.lastEmail = email
    })
    await this.#services.preferences.set(lastEmailKey, email).catch(() => {})
  }

  /** One thing at a time: all buttons wait until it has ended. `action` answers whether the user is signed in now. */
  private async whileBusy(
    running: NonNullable<SignInForm['running']>,
    action: () => Promise<boolean>,
    describeFailure: (error: unknown) => string,
  ) {
    if (this.busy) return
    this.running = running
    const done = () => runInAction(() => (this.running = undefined))
    let isSignedIn = false
    try {
      isSignedIn = await action()
    } catch (error) {
      const message = isAuthError(error) ? authErrorMessage(error) : describeFailure(error)
      if (this.#isShown) this.#services.showError(message)
    } finally {
      // Should no other screen come, the form is free again.
      if (isSignedIn) setTimeout(done, longestWayInMs)
      else done()
    }
  }

  private async readDevice() {
    try {
      const { id, manufacturer } = await this.#services.profile()
      this.#deviceId = id
      runInAction(() => {
        this.isAmazonDevice = manufacturer.toLowerCase() === 'amazon'
      })
    } catch (error) {
      log.warn('[LoginScreen] device profile:', error)
    }
  }
}

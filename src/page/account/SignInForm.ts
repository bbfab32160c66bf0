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
  /** False if no OAuth client for Google sign-in is configured. */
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

/** State and actions of the sign-in form. Doesn't close the screen: `AuthWrapper` replaces it once there is a user. */
export class SignInForm {
  email = ''
  password = ''
  confirmation = ''
  /** False while registering. */
  isLogin = true
  /** The pending action. Stays set after a sign-in, because the next screen is about to appear. */
  running?: 'email' | 'google' | 'reset' = undefined
  /**
   * The email address last used on this device to sign in or register with a password at the current account service.
   */
  lastEmail: string | undefined = undefined
  /** Why the last user has to sign in again, if they didn't sign out themselves. */
  farewell: string | undefined = undefined
  /** Hides the Google sign-in, because Amazon devices have no account picker. */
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
    // An empty string means that the last user signed in at another account service, and has to register at this one.
    if (lastEmail === '') this.isLogin = false
  }

  get offersGoogle(): boolean {
    return this.#services.hasGoogleSignIn && !this.isAmazonDevice
  }

  get busy(): boolean {
    return this.running !== undefined
  }

  get canSubmit(): boolean {
    return !this.busy && this.email.trim() !== '' && this.password !== ''
  }

  /**
   * Call this when the form appears, and the returned function when it leaves the screen. The results of requests are
   * only reported in between.
   */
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

  /** Loads the reason why the last user was signed out, if they didn't sign out themselves. */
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

  /** Runs an action, unless another one is still running. `action` returns whether the user is now signed in. */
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
      // After a sign-in, the form stays locked while the next screen appears. The timeout unlocks it if none does.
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

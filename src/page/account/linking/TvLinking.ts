import { makeAutoObservable, runInAction } from 'mobx'
import { extractPairingCode, transferCodeLength } from '../../../core/account/transferCodes'
import { errorText } from '../../../core/importLog'
import type { ClaimAnswer, HandOversApi } from '../../../device/api'

type LinkState = 'input' | 'scanning' | 'linking' | 'success' | 'error'

const problems: Record<Exclude<ClaimAnswer, 'done'>, string> = {
  unknown: 'Código no encontrado. Comprueba que la TV muestra\neste código y vuelve a intentarlo.',
  used: 'Este código ya fue usado o ha expirado.\nGenera un código nuevo en tu TV.',
  expired: 'El código ha expirado.\nGenera un código nuevo en tu TV.',
}

/** Links a TV by confirming the code that its browser shows. The code is scanned or typed. */
export class TvLinking {
  state: LinkState = 'input'
  /** What has been typed so far. */
  code = ''
  error = ''
  readonly #handOvers: Pick<HandOversApi, 'confirmTv'>

  constructor(handOvers: Pick<HandOversApi, 'confirmTv'>) {
    this.#handOvers = handOvers
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get canSubmit(): boolean {
    return this.code.length === transferCodeLength
  }

  type(code: string) {
    this.code = code
  }

  scan() {
    this.state = 'scanning'
  }

  /** Returns to typing, by choice or because there is no camera. */
  stopScanning() {
    if (this.state === 'scanning') this.state = 'input'
  }

  /** Takes any text that the camera reads; ignores it if it contains no code. */
  scanned(text: string) {
    const code = extractPairingCode(text)
    if (code && this.state === 'scanning') void this.confirmLinkCode(code)
  }

  submit() {
    if (this.canSubmit) void this.confirmLinkCode(this.code)
  }

  retry() {
    this.code = ''
    this.error = ''
    this.state = 'input'
  }

  async confirmLinkCode(code: string) {
    if (this.state === 'linking') return
    this.state = 'linking'
    const problem = await this.#handOvers.confirmTv(code).then(
      answer => (answer === 'done' ? undefined : problems[answer]),
      error => `Error de conexión: ${errorText(error)}`,
    )
    runInAction(() => {
      this.error = problem ?? ''
      this.state = problem ? 'error' : 'success'
    })
  }
}

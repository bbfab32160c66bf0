import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { errorText } from '../../../core/importLog'
import type { CodeState } from '../../../device/api'

type Offer<Received> = (listener: (state: CodeState<Received>) => void) => Promise<Disposable>

/** State of a code that this device shows. Another device uses the code to send something here, such as a list. */
export class ShownCode<Received> {
  state: CodeState<Received> | { phase: 'preparing' } = { phase: 'preparing' }
  #line: Promise<Disposable> | undefined
  readonly #offer: Offer<Received>
  readonly #onReceived: (received: Received) => void

  /** `onReceived` is called even if `end` or `renew` has been called since the transfer began. */
  constructor(offer: Offer<Received>, onReceived: (received: Received) => void = () => {}) {
    this.#offer = offer
    this.#onReceived = onReceived
    makeAutoObservable(this, { state: observableRef }, { autoBind: true })
  }

  renew() {
    this.end()
    this.state = { phase: 'preparing' }
    let line: Promise<Disposable> | undefined
    const follow = (state: CodeState<Received>) => {
      if (state.phase === 'received') this.#onReceived(state.received)
      if (line === this.#line) runInAction(() => (this.state = state))
    }
    line = this.#offer(follow)
    this.#line = line
    line.catch(error => follow({ phase: 'failed', step: 'code', reason: errorText(error) }))
  }

  end() {
    this.#line?.then(line => line[Symbol.dispose]()).catch(() => {})
    this.#line = undefined
  }
}

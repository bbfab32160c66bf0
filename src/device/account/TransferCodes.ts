import { isCloudError } from '../../core/account/cloudError'
import { type Fields, serverTime } from '../../core/account/documents'
import { authErrorMessage } from '../../core/account/errorMessages'
import { createWithNewCode, type Transfer } from '../../core/account/transferCodes'
import { type Clock, sleep } from '../../core/clock'
import { errorText } from '../../core/importLog'
import { Listeners, Subscription } from '../platform/remote'
import type { ClaimAnswer, CodeState } from './api'
import type { Cloud } from './cloud'
import { log } from './log'

/** What this device wants to receive. */
export interface Offer<Received> extends Transfer {
  fields?: Fields
  /**
   * Stores what has arrived. Returns undefined for unusable data, which is ignored: the code stays on screen until it
   * expires.
   */
  keep(fields: Fields): Promise<Received> | undefined
}

/** Passes things between devices: one shows a code, the other uses it. */
export class TransferCodes {
  readonly #cloud: Cloud
  readonly #clock: Clock

  constructor(cloud: Cloud, clock: Clock) {
    this.#cloud = cloud
    this.#clock = clock
  }

  /**
   * Shows a new code until something arrives, the code expires or the subscription ends. Whatever has arrived by then
   * is still stored and reported.
   */
  offer<Received>(offer: Offer<Received>, listener: (state: CodeState<Received>) => unknown): Subscription {
    const told = new Listeners<CodeState<Received>>()
    const kept = told.add(listener)
    const code = new OfferedCode(this.#cloud, this.#clock, offer, state => told.emit(state))
    return new Subscription(() => void code.withdraw().finally(() => kept[Symbol.dispose]()))
  }

  /**
   * Sends the fields to the device that shows the code, by completing the code's document. Returns "done" or why the
   * code can't be used; throws for any other failure, with a reason for the user.
   */
  async claim({ collection, completed }: Transfer, code: string, fields: Fields): Promise<ClaimAnswer> {
    // A scanned code may contain anything.
    if (!/^[A-Z0-9]{6}$/.test(code)) return 'unknown'
    try {
      await this.#cloud.documents.update(`${collection}/${code}`, { status: completed, ...fields })
      return 'done'
    } catch (error) {
      const refused = isCloudError(error) && Object.hasOwn(refusals, error.code) && refusals[error.code]
      if (refused) return refused
      throw new Error(reasonOf(error), { cause: error })
    }
  }
}

const refusals: Record<string, ClaimAnswer> = {
  'not-found': 'unknown',
  'failed-precondition': 'used',
  'deadline-exceeded': 'expired',
}

function reasonOf(error: unknown): string {
  if (!isCloudError(error)) return errorText(error)
  return error.code === 'unavailable' ? 'el servicio no responde.' : authErrorMessage(error)
}

const tickMs = 1000
/**
 * Maximum number of attempts to read the document before reporting that the code has expired: after sleeping, a device
 * needs a moment to reconnect.
 */
const lastLooks = 20

class OfferedCode<Received> {
  readonly #cloud: Cloud
  readonly #clock: Clock
  readonly #offer: Offer<Received>
  readonly #tell: (state: CodeState<Received>) => void
  readonly #uid: string | undefined
  /** The document's path, once it exists. */
  #path?: string
  #code = ''
  #endsAt = 0
  #ticks = 0
  #ticking?: Disposable
  #listening?: Disposable
  #isOver = false
  #keeping?: Promise<void>

  constructor(
    cloud: Cloud,
    clock: Clock,
    offer: Offer<Received>,
    tell: (state: CodeState<Received>) => void,
  ) {
    this.#cloud = cloud
    this.#clock = clock
    this.#offer = offer
    this.#tell = tell
    this.#uid = cloud.currentUser?.uid
    if (this.#uid) void this.#start(this.#uid)
    else tell({ phase: 'failed', step: 'user', reason: '' })
  }

  async withdraw() {
    this.#end()
    await this.#keeping
    this.#delete()
  }

  async #start(uid: string) {
    const { collection, lifeMs, fields } = this.#offer
    const { documents } = this.#cloud
    try {
      this.#code = await createWithNewCode(code => {
        const expiresAt = new Date(this.#clock.now() + lifeMs)
        const set = { uid, status: 'waiting', createdAt: serverTime, expiresAt, ...fields }
        return documents.write([{ path: `${collection}/${code}`, set }])
      })
      // Our own clock may be wrong, so it only measures how much of the code's life is left. We start measuring after
      // the service does, so the code expires there first, and nothing can arrive after our last check.
      this.#endsAt = this.#clock.now() + lifeMs
      this.#path = `${collection}/${this.#code}`
      if (this.#isOver) return this.#delete()
      this.#countDown()
      const listening = await documents.listen(this.#path, fields => this.#hear(fields))
      if (this.#isOver) listening[Symbol.dispose]()
      else this.#listening = listening
    } catch (error) {
      log(`A code for ${collection} could not be shown: ${error}`)
      if (!this.#isOver) this.#tell({ phase: 'failed', step: 'code', reason: reasonOf(error) })
      this.#end()
    }
  }

  #countDown() {
    this.#tellTimeLeft()
    this.#ticking = this.#clock.every(tickMs, () => {
      this.#ticks++
      if (this.#msLeft > 0) return this.#tellTimeLeft()
      this.#ticking?.[Symbol.dispose]()
      void this.#expire()
    })
  }

  /** The smaller of two measurements: ticks stop while the device sleeps, and its clock may be set back. */
  get #msLeft() {
    return Math.min(this.#endsAt - this.#clock.now(), this.#msLeftByTicks)
  }

  get #msLeftByTicks() {
    return this.#offer.lifeMs - this.#ticks * tickMs
  }

  #tellTimeLeft() {
    const secondsLeft = Math.max(1, Math.ceil(this.#msLeft / 1000))
    this.#tell({ phase: 'waiting', code: this.#code, secondsLeft })
  }

  /**
   * Reads the document before reporting that the code has expired: something may have arrived while this device was
   * asleep or offline.
   */
  async #expire() {
    for (let look = 0; look < lastLooks && !this.#isOver; look++) {
      try {
        const fields = await this.#cloud.documents.read(this.#path!)
        if (fields?.status === 'waiting' && !this.#isOver) {
          // The service still accepts the code, so this device's clock must have been changed.
          this.#endsAt = this.#clock.now() + this.#msLeftByTicks
          return this.#countDown()
        }
        this.#hear(fields)
        break
      } catch {
        await sleep(this.#clock, tickMs)
      }
    }
    if (this.#isOver) return
    this.#end()
    this.#tell({ phase: 'expired' })
  }

  #hear(fields: Fields | null) {
    const isMine = this.#cloud.currentUser?.uid === this.#uid
    if (this.#isOver || !isMine || fields?.status !== this.#offer.completed) return
    const kept = this.#offer.keep(fields)
    if (!kept) return
    this.#end()
    this.#tell({ phase: 'arriving' })
    this.#keeping = kept.then(
      received => {
        this.#delete()
        this.#tell({ phase: 'received', received })
      },
      error => {
        log(`The received data could not be saved: ${error}`)
        this.#tell({ phase: 'failed', step: 'keeping', reason: reasonOf(error) })
      },
    )
  }

  #end() {
    this.#isOver = true
    this.#ticking?.[Symbol.dispose]()
    this.#listening?.[Symbol.dispose]()
  }

  /** Deletes the document. If this fails, the service deletes it later. */
  #delete() {
    const path = this.#path
    this.#path = undefined
    if (path) this.#cloud.documents.write([{ path, delete: true }]).catch(() => {})
  }
}

import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { StreamItem } from '../../core/catalogue'
import { type Clock, systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import { formatHourMinute } from '../../core/time/dateText'
import type { EpgProgramme } from '../../device/api'
import type { XmlEpgService } from '../sources/XmlEpgService'

const minute = 60_000
const eightHours = { windowMs: 8 * 60 * minute, limit: 20 }

interface Schedule {
  channel: StreamItem
  programmes: readonly EpgProgramme[]
}

/** What comes on the chosen channel in the next hours. */
export class ChannelGuide {
  now: number
  private schedule?: Schedule = undefined
  #isReading = false
  readonly #guide: Pick<XmlEpgService, 'channelEpg'>
  readonly #chosen: () => StreamItem | undefined
  readonly #clock: Clock
  readonly #readings = new Latest()

  constructor(
    guide: Pick<XmlEpgService, 'channelEpg'>,
    /** Observed. */
    chosen: () => StreamItem | undefined,
    clock = systemClock,
  ) {
    this.#guide = guide
    this.#chosen = chosen
    this.#clock = clock
    this.now = clock.now()
    makeAutoObservable<this, 'schedule'>(this, {
      schedule: observableRef,
    })
  }

  /** What is known of another channel is no answer. */
  get isLoading(): boolean {
    return this.schedule?.channel !== this.#chosen()
  }

  get programmes(): readonly EpgProgramme[] {
    return this.isLoading ? [] : (this.schedule?.programmes ?? [])
  }

  /** Reads the guide of each chosen channel, and again every minute, until the returned function is called. */
  follow(): () => void {
    const stopFollowing = reaction(this.#chosen, channel => void this.read(channel), {
      fireImmediately: true,
    })
    const everyMinute = () => {
      runInAction(() => (this.now = this.#clock.now()))
      if (!this.#isReading) void this.read(this.#chosen())
      timer = this.#clock.after(minute - (this.now % minute), everyMinute)
    }
    let timer = this.#clock.after(minute - (this.#clock.now() % minute), everyMinute)
    return () => {
      stopFollowing()
      timer[Symbol.dispose]()
      this.#readings.end()
    }
  }

  private async read(channel: StreamItem | undefined) {
    const isWanted = this.#readings.begin()
    this.#isReading = channel !== undefined
    if (!channel) return
    const { programmes } = await this.#guide.channelEpg(channel, eightHours)
    if (!isWanted()) return
    this.#isReading = false
    const known = this.programmes.filter(({ stop }) => stop > this.now)
    runInAction(() => {
      // A guide that can't be had for a moment takes nothing away.
      this.schedule = { channel, programmes: programmes.length ? programmes : known }
    })
  }
}

/** The half hour in which a programme begins: "21:00" also for 21:25. */
export function slotOf({ start }: EpgProgramme): string {
  const [hour, minute] = formatHourMinute(start).split(':')
  return `${hour}:${Number(minute) < 30 ? '00' : '30'}`
}

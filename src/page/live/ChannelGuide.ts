import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { type StreamItem, streamItemKey } from '../../core/catalog'
import { type Clock, systemClock } from '../../core/clock'
import { Latest } from '../../core/latest'
import { formatHourMinute } from '../../core/time/dateText'
import type { EpgNowInfo, EpgProgramme, GuideSpan } from '../../device/api'
import type { XmlEpgService } from '../sources/XmlEpgService'

const minute = 60_000
const eightHours: GuideSpan = { spanMs: 8 * 60 * minute, limit: 20 }

interface Schedule {
  channel: StreamItem
  programmes: readonly EpgProgramme[]
  now: EpgNowInfo | null
}

/** The chosen channel's programmes for the next few hours. */
export class ChannelGuide {
  now: number
  private schedule?: Schedule = undefined
  #isReading = false
  readonly #guide: Pick<XmlEpgService, 'channelEpg'>
  readonly #chosen: () => StreamItem | undefined
  readonly #clock: Clock
  readonly #span: GuideSpan
  readonly #readings = new Latest()

  constructor(
    guide: Pick<XmlEpgService, 'channelEpg'>,
    /** Returns the chosen channel. Must read observable state, so that the guide follows it. */
    chosen: () => StreamItem | undefined,
    clock = systemClock,
    span = eightHours,
  ) {
    this.#guide = guide
    this.#chosen = chosen
    this.#clock = clock
    this.#span = span
    this.now = clock.now()
    makeAutoObservable<this, 'schedule'>(this, {
      schedule: observableRef,
    })
  }

  get isLoading(): boolean {
    return !!this.#chosen() && !this.ownSchedule
  }

  get programmes(): readonly EpgProgramme[] {
    return this.ownSchedule?.programmes ?? []
  }

  /** The schedule, if it belongs to the chosen channel. */
  private get ownSchedule(): Schedule | undefined {
    const { schedule } = this
    const chosen = this.#chosen()
    return chosen && schedule && streamItemKey(schedule.channel) === streamItemKey(chosen)
      ? schedule
      : undefined
  }

  /**
   * The current programme, with the title of the next one. Some guides provide only these two, without a list of
   * `programmes`.
   */
  get onAir(): EpgNowInfo | undefined {
    const { programmes, now } = this
    const told = this.ownSchedule?.now
    if (told?.title.trim() && told.stop > now) return told
    const index = programmes.findIndex(programme => isOnAir(programme, now))
    const programme = programmes[index]
    return programme && { ...programme, nextTitle: programmes[index + 1]?.title ?? null }
  }

  /** Loads the guide when a channel is chosen, and again every minute, until the returned function is called. */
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
    const epg = await this.#guide.channelEpg(channel, this.#span)
    if (!isWanted()) return
    this.#isReading = false
    const known = this.programmes.filter(({ stop }) => stop > this.now)
    runInAction(() => {
      // If the guide is unavailable, keeps the known programmes until they end.
      this.schedule = { channel, programmes: epg.programmes.length ? epg.programmes : known, now: epg.now }
    })
  }
}

export const isOnAir = ({ start, stop }: EpgProgramme, now: number): boolean => start <= now && now < stop

/** The half hour in which a programme begins: "21:00" also for 21:25. */
export function slotOf({ start }: EpgProgramme): string {
  const [hour, minute] = formatHourMinute(start).split(':')
  return `${hour}:${Number(minute) < 30 ? '00' : '30'}`
}

import { log } from '../../../core/log'
import { http } from '../../platform/http'
import type { EpgNowInfo, EpgProgramme, GuideSpan } from './api'
import { longestSeconds, untitledProgramme } from './guideIndex'
import { oneAtATime } from './oneAtATime'

const rememberedForMs = 5 * 60_000

/** The title that the cloud guide returns if it doesn't know the programme. */
const noInformation = 'Sin información'

/**
 * Requests programmes from the cloud guide, which knows channels by their guide id. Never fails: without an answer,
 * there are no programmes.
 */
export class CloudGuide {
  readonly #address: string | undefined
  readonly #now: () => number
  readonly #remembered = new Map<string, { askedAt: number; answer: Promise<EpgNowInfo | null> }>()

  constructor(address: string | undefined, now: () => number) {
    this.#address = address && `${address.replace(/\/$/, '')}/getEpg?id=`
    this.#now = now
  }

  /** Failures are cached like answers, so that a channel without a guide isn't requested again and again. */
  nowOn(guideId: string): Promise<EpgNowInfo | null> {
    const known = this.#remembered.get(guideId)
    if (known && this.#now() - known.askedAt < rememberedForMs) return known.answer
    const answer = this.#askNow(guideId)
    this.#remembered.set(guideId, { askedAt: this.#now(), answer })
    return answer
  }

  async upcoming(guideId: string, { spanMs, limit }: GuideSpan): Promise<EpgProgramme[]> {
    const programmes = await this.#programmes(guideId).catch(() => [])
    const now = this.#now()
    const upcoming = programmes.filter(({ stop }) => stop >= now)
    const beyond = upcoming.findIndex(({ start }) => start > now + spanMs)
    return upcoming
      .slice(0, beyond < 0 ? limit : Math.min(beyond, limit))
      .map(({ title, start, stop }) => ({ title, start, stop }))
  }

  async #askNow(guideId: string): Promise<EpgNowInfo | null> {
    try {
      const programmes = await this.#programmes(guideId)
      const now = this.#now()
      return programmes.find(({ start, stop }) => start <= now && now < stop) ?? null
    } catch (error) {
      log.warn(`[CloudGuide] ❌ "${guideId}": ${error}`)
      return null
    }
  }

  async #programmes(guideId: string): Promise<EpgNowInfo[]> {
    if (!guideId || !this.#address) return []
    const answer = await http({ url: this.#address + encodeURIComponent(guideId), timeoutMs: 8_000 })
    if (answer.status === 200) return readProgrammes(await answer.json())
    answer.close()
    throw new Error(`HTTP ${answer.status}`)
  }
}

function readProgrammes(answer: unknown): EpgNowInfo[] {
  if (!Array.isArray(answer)) return []
  const programmes = answer
    .map(entry => ({ title: titleOf(entry), start: Date.parse(entry?.start), stop: Date.parse(entry?.end) }))
    .filter(({ start, stop }) => !Number.isNaN(start) && !Number.isNaN(stop))
  return oneAtATime(programmes, longestSeconds * 1000).map((programme, position, all) => ({
    ...programme,
    title: programme.title || untitledProgramme,
    nextTitle: all[position + 1]?.title || null,
  }))
}

/** Empty if the programme is unknown. */
function titleOf(entry: { title?: unknown } | null | undefined): string {
  const title = typeof entry?.title === 'string' ? entry.title.trim() : ''
  return title === noInformation ? '' : title
}

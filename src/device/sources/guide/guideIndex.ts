import type { EpgNowInfo, EpgProgramme, GuideChannel, GuideWindow } from './api'

/** One programme of a channel. Times are whole seconds since the epoch: they take a fraction of the memory of dates. */
interface Entry {
  title: string
  start: number
  stop: number
}

/** The form in which channels of a guide and of a list are compared: "La 1 HD" is "la1hd". */
export function normalizeChannelKey(name: string): string {
  return name.toLowerCase().replace(/[^a-z0-9]/g, '')
}

export const untitledProgramme = 'Programación no disponible'

/** A programme guide in memory. Filled once, then only asked. */
export class GuideIndex {
  readonly #channels = new Map<string, Entry[]>()
  readonly #similar = new Map<string, Entry[]>()
  readonly #titles = new Map<string, string>()
  readonly #keptSince: number

  /** Programmes that ended before this time are left out: nobody can ask for them. */
  constructor(keptSinceMs: number) {
    this.#keptSince = keptSinceMs / 1000
  }

  get channelCount() {
    return this.#channels.size
  }

  /** Takes times in seconds. */
  add(channel: string, start: number, stop: number, title: string) {
    const key = normalizeChannelKey(channel)
    // An empty key would be contained in every other.
    if (!key) return
    let entries = this.#channels.get(key)
    if (!entries) {
      entries = []
      this.#channels.set(ownCopy(key), entries)
    }
    if (stop >= this.#keptSince) entries.push({ title: this.#sharedTitle(title), start, stop })
  }

  /** After the last programme. */
  finish() {
    for (const entries of this.#channels.values()) entries.sort((a, b) => a.start - b.start)
    this.#titles.clear()
  }

  nowOn(channel: GuideChannel, nowMs: number): EpgNowInfo | null {
    const now = nowMs / 1000
    const entries = this.#entriesOf(channel)
    const position = entries.findIndex(({ start, stop }) => start <= now && now < stop)
    const entry = entries[position]
    return entry ? { ...programme(entry), nextTitle: entries[position + 1]?.title ?? null } : null
  }

  upcoming(channel: GuideChannel, nowMs: number, { windowMs, limit }: GuideWindow): EpgProgramme[] {
    const now = nowMs / 1000
    const end = (nowMs + windowMs) / 1000
    return this.#entriesOf(channel)
      .filter(({ start, stop }) => stop >= now && start <= end)
      .slice(0, limit)
      .map(entry => ({ ...programme(entry), title: entry.title.trim() ? entry.title : untitledProgramme }))
  }

  #entriesOf({ name, guideId = '' }: GuideChannel): Entry[] {
    const key = normalizeChannelKey(name)
    return (
      this.#channels.get(normalizeChannelKey(guideId)) ?? this.#channels.get(key) ?? this.#similarEntries(key)
    )
  }

  /** The first channel of the guide whose key holds this one or is held by it. */
  #similarEntries(key: string): Entry[] {
    const known = this.#similar.get(key)
    if (known) return known
    let entries: Entry[] = []
    for (const [other, itsEntries] of key ? this.#channels : []) {
      if (!isSimilar(key, other)) continue
      entries = itsEntries
      break
    }
    this.#similar.set(key, entries)
    return entries
  }

  /** Guides repeat the same titles over and over. */
  #sharedTitle(title: string): string {
    let shared = this.#titles.get(title)
    if (shared === undefined) {
      shared = ownCopy(title)
      this.#titles.set(shared, shared)
    }
    return shared
  }
}

/** A letter or two are in many names by chance. */
function isSimilar(key: string, other: string): boolean {
  const [short, long] = key.length < other.length ? [key, other] : [other, key]
  return short.length > 2 ? long.includes(short) : short.length === 2 && long.startsWith(short)
}

const programme = ({ title, start, stop }: Entry): EpgProgramme => ({
  title,
  start: start * 1000,
  stop: stop * 1000,
})

/** A piece cut out of a large text keeps all of that text in memory; its copy doesn't. */
function ownCopy(text: string): string {
  return Buffer.from(text).toString()
}

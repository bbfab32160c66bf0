import type { StreamItem, TitleKind } from '../../core/catalog'
import type { KnownTitle } from '../../core/titles/sameTitle'
import type { TitleData, TitleLookup } from '../../device/api'
import type { ProvidersState } from './ProvidersState'

/**
 * Finds the items of the active list that match a title. Simultaneous lookups share one request, and results are cached
 * until the catalog changes.
 */
export class TitleLookups {
  readonly #providers: ProvidersState
  readonly #languages: () => readonly string[]
  readonly #matches: Batches<StreamItem[]>
  readonly #best: Batches<StreamItem | null>

  /** `languages` returns the languages that the viewer wants, best first. */
  constructor(
    providers: ProvidersState,
    data: Pick<TitleData, 'matchTitles' | 'findTitles'>,
    languages: () => readonly string[],
  ) {
    this.#providers = providers
    this.#languages = languages
    this.#matches = new Batches(lookup => data.matchTitles(lookup))
    this.#best = new Batches(lookup => data.findTitles(lookup))
  }

  /** Up to 60 items of the active list that match a title, best first. With `groups`, only items from these groups. */
  async matchTitle(type: TitleKind, title: KnownTitle, groups?: readonly string[]): Promise<StreamItem[]> {
    const subject = this.#subject(type, title, groups)
    return subject ? this.#matches.ask(subject, title, this.#providers.edition!) : []
  }

  /**
   * Returns the active list's best item for a title, if possible in the viewer's language, or null if there is none.
   * With `groups`, only items from these groups.
   */
  async findTitle(
    type: TitleKind,
    title: KnownTitle,
    groups?: readonly string[],
  ): Promise<StreamItem | null> {
    const subject = this.#subject(type, title, groups)
    if (!subject) return null
    return this.#best.ask({ ...subject, languages: this.#languages() }, title, this.#providers.edition!)
  }

  #subject(type: TitleKind, title: KnownTitle, groups?: readonly string[]): Subject | undefined {
    const { activeProviderId: providerId } = this.#providers
    if (providerId === undefined || !title.names.length) return undefined
    return groups ? { providerId, type, groups: [...groups] } : { providerId, type }
  }
}

type Subject = Omit<TitleLookup, 'titles'>

/** Combines simultaneous lookups into one request. */
class Batches<Answer> {
  readonly #ask: (lookup: TitleLookup) => Promise<Answer[]>
  readonly #open = new Map<string, { titles: KnownTitle[]; answers: Promise<Answer[]> }>()
  readonly #known = new Map<string, Promise<Answer>>()
  #edition?: string

  constructor(ask: (lookup: TitleLookup) => Promise<Answer[]>) {
    this.#ask = ask
  }

  ask(subject: Subject, title: KnownTitle, edition: string): Promise<Answer> {
    if (edition !== this.#edition) {
      this.#known.clear()
      this.#open.clear()
      this.#edition = edition
    }
    const subjectKey = JSON.stringify(subject)
    const key = subjectKey + JSON.stringify(title)
    const known = this.#known.get(key)
    if (known) return known

    const batch = this.#open.get(subjectKey) ?? this.#begin(subject, subjectKey)
    const position = batch.titles.push(title) - 1
    const answer = batch.answers.then(answers => answers[position]!)
    this.#known.set(key, answer)
    answer.catch(() => this.#known.delete(key))
    return answer
  }

  #begin(subject: Subject, subjectKey: string) {
    const titles: KnownTitle[] = []
    const answers = Promise.resolve().then(() => {
      this.#open.delete(subjectKey)
      return this.#ask({ ...subject, titles })
    })
    const batch = { titles, answers }
    this.#open.set(subjectKey, batch)
    return batch
  }
}

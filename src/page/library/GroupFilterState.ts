import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { ContentKind } from '../../core/catalogue'
import { filterGroupNamesByPrefix, type GroupPatterns } from '../../core/groups/prefixFilter'

type PatternsByProvider = Record<string, string[]>

/** The part of the user's preferences that belongs to the group filters. */
export type GroupFilterPreferences = Record<
  `${ContentKind}Group${'Include' | 'Exclude'}FiltersByProvider`,
  PatternsByProvider
>

/** What the filters need of the app: its lists, its preferences and its dialogs. */
export interface GroupFilterHost {
  readonly activeProviderId: number | undefined
  groupNamesForContentKind(kind: ContentKind): string[]
  loadUserPreferences(): Promise<GroupFilterPreferences>
  /** Changes what is stored at that moment, in turn with all other changes. */
  updateUserPreferences(
    change: (stored: GroupFilterPreferences) => Partial<GroupFilterPreferences>,
  ): Promise<unknown>
  /** Each answers the new patterns, or nothing when the user cancelled. */
  showGroupFilterManagerDialog(
    groupNames: string[],
    patterns: GroupPatterns,
  ): Promise<GroupPatterns | undefined>
  showGroupFilterFromGroupDialog(
    groupNames: string[],
    patterns: GroupPatterns,
    groupName: string,
  ): Promise<GroupPatterns | undefined>
}

const nothing: GroupPatterns = { include: [], exclude: [] }

/** Which groups of one section a screen shows, for the active provider. It lives as long as its screen. */
export class GroupFilterState {
  readonly kind: ContentKind
  patterns = nothing
  readonly #host: GroupFilterHost
  /** Whose patterns are held. */
  #providerKey?: string
  #generation = 0
  #ended = false

  constructor(kind: ContentKind, host: GroupFilterHost) {
    this.kind = kind
    this.#host = host
    makeAutoObservable(this, { patterns: observableRef })
  }

  applyGroupFilter(groupNames: readonly string[]): string[] {
    return filterGroupNamesByPrefix(groupNames, this.patterns)
  }

  groupPassesFilter(groupName: string): boolean {
    return this.applyGroupFilter([groupName]).length > 0
  }

  /** Follows the active provider; what is held of it already is read again only when forced. */
  async reloadGroupFilters({ force = false } = {}) {
    const key = this.#activeProviderKey
    if (!key || (key === this.#providerKey && !force)) return
    const generation = ++this.#generation
    const stored = await this.#host.loadUserPreferences()
    if (this.#ended || generation !== this.#generation) return
    const { include, exclude } = this.#fields
    this.#hold(key, { include: stored[include][key] ?? [], exclude: stored[exclude][key] ?? [] })
  }

  editGroupFilters() {
    return this.#edit(groupNames => this.#host.showGroupFilterManagerDialog(groupNames, this.patterns))
  }

  createGroupFilterFromGroup(groupName: string) {
    return this.#edit(groupNames =>
      this.#host.showGroupFilterFromGroupDialog(groupNames, this.patterns, groupName),
    )
  }

  clearGroupFilters() {
    return this.#save(this.#activeProviderKey, nothing)
  }

  /** The screen is gone: answers that are still on their way are dropped. */
  [Symbol.dispose]() {
    this.#ended = true
  }

  async #edit(ask: (groupNames: string[]) => Promise<GroupPatterns | undefined>) {
    await this.reloadGroupFilters()
    if (this.#ended) return
    // The answer belongs to the list it was given for, even if another one is active by then.
    const key = this.#activeProviderKey
    const patterns = await ask(this.#host.groupNamesForContentKind(this.kind))
    if (patterns && !this.#ended) await this.#save(key, patterns)
  }

  async #save(key: string | undefined, { include, exclude }: GroupPatterns) {
    if (key === this.#activeProviderKey) this.#hold(key, { include, exclude })
    if (!key) return
    const fields = this.#fields
    await this.#host.updateUserPreferences(stored => ({
      [fields.include]: { ...stored[fields.include], [key]: [...include] },
      [fields.exclude]: { ...stored[fields.exclude], [key]: [...exclude] },
    }))
  }

  #hold(key: string | undefined, patterns: GroupPatterns) {
    this.#providerKey = key
    // What is still being loaded is older than this.
    this.#generation++
    runInAction(() => {
      this.patterns = patterns
    })
  }

  get #activeProviderKey(): string | undefined {
    return this.#host.activeProviderId?.toString()
  }

  get #fields() {
    return {
      include: `${this.kind}GroupIncludeFiltersByProvider`,
      exclude: `${this.kind}GroupExcludeFiltersByProvider`,
    } as const
  }
}

/*
 * Reads and changes the include and exclude patterns that the user preferences hold for one
 * content kind and the active provider. The patterns are computed from the catalog, never kept
 * here, so a change of provider or preferences shows up by itself. Edits go from a dialog to the
 * preferences and come back through `patterns`.
 */
import { computed, makeObservable } from 'mobx'
import type { ContentKind } from '../../../core/catalog'
import { filterGroupNamesByPrefix, type GroupPatterns } from '../../../core/groups/prefixFilter'
import { groupFilterFields, groupPatternsOf } from '../../../core/userPreferences'
import type { CatalogState } from '../../data/CatalogState'

type FilteredCatalog = Pick<
  CatalogState,
  'activeProviderId' | 'groupNamesForContentKind' | 'preferences' | 'updateUserPreferences'
>

/** Dialogs that ask for a group filter. Both return the new patterns, or undefined if the user cancels. */
export interface GroupFilterDialogs {
  showGroupFilterManagerDialog(
    groupNames: readonly string[],
    patterns: GroupPatterns,
  ): Promise<GroupPatterns | undefined>
  showGroupFilterFromGroupDialog(
    groupNames: readonly string[],
    patterns: GroupPatterns,
    groupName: string,
  ): Promise<GroupPatterns | undefined>
}

/** The group filter of one section, for the active provider. */
export class GroupFilterState {
  readonly kind: ContentKind
  readonly #catalog: FilteredCatalog
  readonly #dialogs: GroupFilterDialogs

  constructor(kind: ContentKind, catalog: FilteredCatalog, dialogs: GroupFilterDialogs) {
    this.kind = kind
    this.#catalog = catalog
    this.#dialogs = dialogs
    // Only `patterns` needs an annotation, since the other fields are set once here.
    makeObservable(this, { patterns: computed })
  }

  get patterns(): GroupPatterns {
    const { activeProviderId, preferences } = this.#catalog
    return groupPatternsOf(preferences, this.kind, activeProviderId)
  }

  applyGroupFilter(groupNames: readonly string[]): string[] {
    return filterGroupNamesByPrefix(groupNames, this.patterns)
  }

  groupPassesFilter(groupName: string): boolean {
    // Sends the name through the list filter as a list of one, so both methods follow the same
    // rule.
    return this.applyGroupFilter([groupName]).length > 0
  }

  editGroupFilters() {
    return this.#edit(groupNames => this.#dialogs.showGroupFilterManagerDialog(groupNames, this.patterns))
  }

  createGroupFilterFromGroup(groupName: string) {
    return this.#edit(groupNames =>
      this.#dialogs.showGroupFilterFromGroupDialog(groupNames, this.patterns, groupName),
    )
  }

  clearGroupFilters() {
    // Stores empty lists for this provider and leaves those of the others alone.
    return this.#save(this.#catalog.activeProviderId, { include: [], exclude: [] })
  }

  async #edit(ask: (groupNames: readonly string[]) => Promise<GroupPatterns | undefined>) {
    // The new patterns belong to the provider for which the dialog was opened, even if another one is active by now.
    const { activeProviderId } = this.#catalog
    const patterns = await ask(this.#catalog.groupNamesForContentKind(this.kind))
    // Only undefined counts as cancelled. A result with two empty lists is still an object, so it
    // is saved and removes the filter.
    if (patterns) await this.#save(activeProviderId, patterns)
  }

  async #save(providerId: number | undefined, { include, exclude }: GroupPatterns) {
    // Without an active provider there is no key to store the patterns under, so the change is
    // dropped.
    if (providerId === undefined) return
    const fields = groupFilterFields(this.kind)
    // Builds on the `stored` preferences and spreads the old entries, which keeps the patterns of
    // other providers. With { 1: ['ES'] } stored, saving ['FR'] for provider 2 gives { 1: ['ES'],
    // 2: ['FR'] }.
    await this.#catalog.updateUserPreferences(stored => ({
      [fields.include]: { ...stored[fields.include], [providerId]: [...include] },
      [fields.exclude]: { ...stored[fields.exclude], [providerId]: [...exclude] },
    }))
  }
}

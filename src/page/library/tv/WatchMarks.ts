import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { type ContentKind, type StreamItem, streamItemKey } from '../../../core/catalog'
import { Latest } from '../../../core/latest'
import type { DataApi, ResumeProgress } from '../../../device/api'
import type { CatalogState } from '../../data/CatalogState'

type Progress = Pick<ResumeProgress, 'watchedFraction' | 'remainingSeconds'>

/**
 * For the tiles of recently watched items: when each was last watched and, except for channels, its progress. The
 * progress comes from the local watch history, which is read for all providers in parallel.
 */
export class WatchMarks {
  private progress: ReadonlyMap<string, Progress> = new Map()
  readonly #kind: ContentKind
  readonly #catalog: Pick<CatalogState, 'recents'>
  readonly #data: Pick<DataApi, 'getResumeProgress'>
  readonly #readings = new Latest()

  constructor(
    kind: ContentKind,
    catalog: Pick<CatalogState, 'recents'>,
    data: Pick<DataApi, 'getResumeProgress'>,
  ) {
    this.#kind = kind
    this.#catalog = catalog
    this.#data = data
    makeAutoObservable<this, 'progress'>(this, {
      progress: observableRef,
      lastWatchedOf: false,
      progressOf: false,
    })
  }

  lastWatchedOf(item: StreamItem): number | undefined {
    return item.lastWatched ?? this.watchedAt.get(streamItemKey(item)) ?? undefined
  }

  progressOf(item: StreamItem): Progress | undefined {
    return this.progress.get(streamItemKey(item))
  }

  /** Reads the progress again whenever something was watched, until the returned function is called. */
  follow(): () => void {
    const stop = reaction(
      () => this.#catalog.recents[this.#kind],
      items => void this.read(items),
      { fireImmediately: true },
    )
    return () => {
      stop()
      this.#readings.end()
    }
  }

  private get watchedAt(): ReadonlyMap<string, number | null> {
    return new Map(this.#catalog.recents[this.#kind].map(item => [streamItemKey(item), item.lastWatched]))
  }

  private async read(items: readonly StreamItem[]) {
    const isWanted = this.#readings.begin()
    // Channels have no progress.
    if (this.#kind === 'live') return
    const providerIds = new Set(items.flatMap(({ providerId }) => providerId ?? []))
    const answers = await Promise.all(
      [...providerIds].map(id => {
        const keys = items.filter(({ providerId }) => providerId === id).map(streamItemKey)
        return this.#data.getResumeProgress(keys, id)
      }),
    ).catch(() => undefined)
    if (!answers || !isWanted()) return
    runInAction(() => (this.progress = new Map(answers.flat().map(progress => [progress.key, progress]))))
  }
}

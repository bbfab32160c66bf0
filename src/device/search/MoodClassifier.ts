import { additionalInfo, type StreamItem, streamItemKey } from '../../core/catalog'
import { log } from '../../core/log'
import { MoodClassifierKeyMissing, type MoodTag } from '../../core/moods'
import { isAdultItem } from '../../core/titles/adult'
import { shownTitle } from '../../core/titles/shownTitle'
import { Turns } from '../../core/turns'
import type { DataApi } from '../data/api'
import type { KeptExtras } from '../data/KeptExtras'
import type { AiKeyStore } from './AiKeyStore'
import type { MoodClassificationResult, MoodProgress } from './api'
import { askModel } from './askModel'
import { moodQuestion, moodsOfAnswer, moodTimeoutMs } from './moodQuestion'

const mostFilms = 200
const filmsPerQuestion = 20

export interface MoodClassifierParts {
  /** A function, because the store may be reopened. */
  data: () => Pick<DataApi, 'findNewestStreams' | 'mergeStreamExtras'>
  aiKeys: AiKeyStore
  /** The films' moods by `streamItemKey`. */
  moods: KeptExtras
}

/** Asks the model for the mood of the user's films, except adult ones, and stores it with each film. */
export class MoodClassifier {
  readonly #parts: MoodClassifierParts
  /**
   * Runs one classification at a time. A caller that had to wait skips the films that the previous run has classified.
   */
  readonly #turns = new Turns(1)

  constructor(parts: MoodClassifierParts) {
    this.#parts = parts
  }

  classifyCatalogMoods(onProgress: MoodProgress): Promise<MoodClassificationResult> {
    return this.#turns.run(async () => {
      const newest = await this.#parts.data().findNewestStreams('movie', mostFilms)
      const films = newest.filter(film => !isAdultItem(film))
      const unknown: StreamItem[] = []
      for (const film of films) if (!(await this.#hasMood(film))) unknown.push(film)
      if (!unknown.length) return resultOf('upToDate', films.length)
      if (!(await this.#parts.aiKeys.getSavedGeminiKey())) throw new MoodClassifierKeyMissing()
      const count = await this.#classifyMoodBatches(unknown, onProgress)
      return resultOf(count > 0 && 'classified', count)
    })
  }

  /** Whether the film's mood is known. After an import, the film has a new row, which gets the known mood back. */
  async #hasMood(film: StreamItem): Promise<boolean> {
    if (additionalInfo(film)?.mood) return true
    const known = await this.#parts.moods.get(streamItemKey(film))
    if (known) await this.#parts.data().mergeStreamExtras(film.id, known)
    return known !== undefined
  }

  /**
   * Classifies the films batch by batch, and returns how many are done. Stops early if the key is switched off or
   * removed, or if the model fails. Fails if `onProgress` does, because its window is gone.
   */
  async #classifyMoodBatches(films: readonly StreamItem[], onProgress: MoodProgress): Promise<number> {
    let done = 0
    while (done < films.length) {
      const key = await this.#parts.aiKeys.getActiveGeminiKey()
      if (!key) break
      await onProgress(done, films.length)
      const batch = films.slice(done, done + filmsPerQuestion)
      try {
        await this.#classifyMoodBatch(batch, key)
      } catch (error) {
        log.warn(`⚠️ Error clasificando batch ${done}: ${error}`)
        // Stops here: the next request would do no better, and each one counts towards the key's quota.
        break
      }
      done += batch.length
    }
    if (done > 0) await onProgress(done, films.length)
    return done
  }

  /** Asks for the films' moods and stores them. Films without a valid mood in the answer are retried next time. */
  async #classifyMoodBatch(films: readonly StreamItem[], key: string) {
    const titles = films.map(film => shownTitle(film))
    const moods = moodsOfAnswer(await askModel(key, moodQuestion(titles), moodTimeoutMs))
    await Promise.all(films.map((film, i) => this.#setMoodTag(film, moods.get(titles[i]!.toLowerCase()))))
  }

  async #setMoodTag(film: StreamItem, mood: MoodTag | undefined) {
    if (!mood) return
    // Without an address, the film's key is its row id, which changes with the next import.
    if (film.url.trim()) await this.#parts.moods.keep(streamItemKey(film), { mood })
    await this.#parts.data().mergeStreamExtras(film.id, { mood })
  }
}

const resultOf = (outcome: 'classified' | 'upToDate' | false, count: number): MoodClassificationResult => ({
  classified: outcome === 'classified',
  upToDate: outcome === 'upToDate',
  processedCount: count,
  totalCount: count,
})

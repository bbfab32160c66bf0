import { makeAutoObservable, runInAction } from 'mobx'
import type { AppLanguage } from '../../window/language'

/** The text counts as read when scrolled to within this distance of its end. */
const nearEndPx = 40

/** Scroll position of the text. */
export interface ScrollPlace {
  top: number
  /** Maximum of `top`; 0 if the whole text is visible. */
  end: number
}

export const isTextNearEnd = ({ top, end }: ScrollPlace): boolean => top >= end - nearEndPx

/** The user's progress in reading and accepting the declaration. */
export class DeclarationReading {
  language: AppLanguage
  /** Scrolled share of the text, 0 to 1. */
  readProgress = 0
  /** Stays true when the user scrolls back. */
  hasReadToEnd = false
  isChecked = false
  isSaving = false
  readonly #store: () => Promise<void>

  constructor(language: AppLanguage, store: () => Promise<void>) {
    this.language = language
    this.#store = store
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get canAccept(): boolean {
    return this.hasReadToEnd && this.isChecked && !this.isSaving
  }

  chooseLanguage(language: AppLanguage) {
    this.language = language
  }

  updateReadProgress(place: ScrollPlace) {
    const progress = place.end > 0 ? Math.max(0, Math.min(1, place.top / place.end)) : 1
    const hasReadToEnd = this.hasReadToEnd || isTextNearEnd(place)
    // Avoids redrawing the screen for every pixel.
    if (Math.abs(progress - this.readProgress) > 0.005 || hasReadToEnd !== this.hasReadToEnd) {
      this.readProgress = progress
      this.hasReadToEnd = hasReadToEnd
    }
  }

  toggleChecked() {
    if (this.hasReadToEnd) this.isChecked = !this.isChecked
  }

  /**
   * Stores the acceptance. Returns false if the text hasn't been read and confirmed, or if the acceptance is already
   * being stored.
   */
  async accept(): Promise<boolean> {
    if (!this.canAccept) return false
    this.isSaving = true
    try {
      await this.#store()
      return true
    } finally {
      runInAction(() => {
        this.isSaving = false
      })
    }
  }
}

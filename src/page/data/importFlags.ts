import { makeAutoObservable } from 'mobx'

/** What the rest of the page must know of imports without knowing the `ImportNotifier`. */
export class ImportFlags {
  /** While set, the catalog state loads no sections: their rows are being replaced. */
  isImportRunning = false
  /** Grows after each successful import; catalog screens then go back to all groups and reload. */
  catalogRevision = 0

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  begin() {
    this.isImportRunning = true
  }

  end() {
    this.isImportRunning = false
  }

  catalogChanged() {
    this.catalogRevision += 1
  }
}

/** The page's own; tests make theirs. */
export const importFlags = new ImportFlags()

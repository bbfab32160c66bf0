import { makeAutoObservable } from 'mobx'

/** What the rest of the page must know of imports without knowing the `ImportNotifier`. */
export class ImportFlags {
  /** While set, the catalog state loads no sections: their rows are being replaced. */
  isImportRunning = false
  /** Set only on TV devices; start-up work that can wait does so until it clears. */
  isTvImportRunning = false
  /** Grows after each successful import; catalog screens then go back to all groups and reload. */
  catalogRevision = 0

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  begin(isTvDevice: boolean) {
    this.isImportRunning = true
    this.isTvImportRunning = isTvDevice
  }

  end() {
    this.isImportRunning = false
    this.isTvImportRunning = false
  }

  catalogChanged() {
    this.catalogRevision += 1
  }
}

/** The page's own; tests make theirs. */
export const importFlags = new ImportFlags()

/** An import that ended for a reason which its message tells the user. */
export class ImportFailure extends Error {
  override name = 'ImportFailure'
  /** False when nothing was tried: the provider then keeps what it says of its last import. */
  readonly recorded: boolean

  constructor(message: string, { recorded = true, cause }: { recorded?: boolean; cause?: unknown } = {}) {
    super(message, { cause })
    this.recorded = recorded
  }
}

export const incompleteCredentials = 'Credenciales incompletas.'

export const incompleteCatalog = (total: number) =>
  `Live listo (${total}); películas/series no disponibles ahora.`

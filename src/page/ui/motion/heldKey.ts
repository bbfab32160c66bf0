let isHeld = false

/** Remembers whether a key is held. Call it for every `keydown` and `keyup`. */
export function noteKey({ repeat }: KeyboardEvent): void {
  isHeld = repeat
}

/**
 * True from the first repeat of a held key until it is released, however slowly the repeats arrive. Don't animate or
 * request anything then, because the user is only passing through.
 */
export const isKeyHeld = (): boolean => isHeld

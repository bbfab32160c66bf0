let isHeld = false

/** Call it for each key that goes down or up. */
export function noteKey({ repeat }: KeyboardEvent): void {
  isHeld = repeat
}

/** A held key runs through a list, however slowly its repeats arrive: don't animate or request anything on the way. */
export const isKeyHeld = (): boolean => isHeld

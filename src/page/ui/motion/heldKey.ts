let isHeld = false

/** Told of each key that goes down or up. */
export function noteKey({ repeat }: KeyboardEvent): void {
  isHeld = repeat
}

/** A held key runs through a list, however slowly its presses come: nothing glides or is asked for on the way. */
export const isKeyHeld = (): boolean => isHeld

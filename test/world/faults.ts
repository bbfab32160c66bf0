/**
 * What goes wrong with a response. The properties can be combined. If several faults match a request, only the newest
 * that isn't used up applies.
 */
export interface Fault {
  /** Respond with this status, and with an empty body unless `body` is given. */
  status?: number
  headers?: Record<string, string>
  body?: string | Uint8Array
  /** Close the connection without a response. */
  hangUp?: boolean
  /** Wait before the status line. */
  delayMs?: number
  /** Send this many bytes of the body, then nothing more, with the connection left open. */
  stallAfter?: number
  /** Send this many bytes of the body, then close the connection. */
  cutAfter?: number
  /** Send this many bytes of a channel, then empty packets. Use a multiple of 188, the size of a packet. */
  emptyAfter?: number
  /** Send no length, and end the body only by closing the connection. */
  endsWithConnection?: boolean
  /** After the response, refuse further requests for the same address with 403 for this long. */
  thenRefusedMs?: number
  /** Send the body no faster than this. */
  bytesPerSecond?: number
  /** Only affect this many requests; all by default. */
  times?: number
}

const endings = new Set<() => void>()

/** Returns a function that ends all faults started from now on, in every world. */
export function faultsFromNow(): () => void {
  endings.clear()
  return () => {
    for (const end of endings) end()
  }
}

/** The faults that tests have switched on, newest first. */
export class Faults {
  private active: { where: string | RegExp; fault: Fault; left: number }[] = []

  add(where: string | RegExp, fault: Fault): () => void {
    const entry = { where, fault, left: fault.times ?? Number.POSITIVE_INFINITY }
    this.active.unshift(entry)
    const end = () => {
      this.active = this.active.filter(other => other !== entry)
    }
    endings.add(end)
    return end
  }

  /** Returns the fault for a request to this address, if any, and reduces the number of times left for it. */
  take(address: string): Fault {
    const hit = this.active.find(
      ({ where, left }) =>
        left > 0 && (typeof where === 'string' ? address.includes(where) : address.search(where) >= 0),
    )
    if (hit) hit.left--
    return hit?.fault ?? {}
  }
}

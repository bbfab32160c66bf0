/** A channel is a short clip if it reconnects this often within this time. Reconnecting to a failing server takes longer. */
const clipReconnections = { count: 4, withinMs: 3000 }

/** Remembers what only playing an address can reveal. Shared by all players. */
export class KnownStreams {
  readonly #lists = new Set<string>()
  readonly #probed = new Set<string>()
  readonly #clips = new Set<string>()
  #reconnections: readonly { url: string; at: number }[] = []

  /**
   * Records that an address returned a segment playlist instead of an endless stream. Applies to all addresses with the
   * same server and file extension, because the server treats them alike, and finding out again takes extra requests,
   * which may get an account blocked.
   */
  addList(url: string) {
    this.#lists.add(kindOf(url))
  }

  isList(url: string) {
    const kind = kindOf(url)
    return kind.endsWith('.m3u8') || this.#lists.has(kind)
  }

  /** Records that a channel must be probed whenever it opens. */
  addProbed(url: string) {
    this.#probed.add(url)
  }

  isProbed(url: string) {
    return this.#probed.has(url)
  }

  /**
   * Records that a channel's connection has ended and is opened again. Returns true if that shows that its server sends
   * a short clip, such as a notice that the channel is off air.
   */
  addReconnection(url: string, now: number): boolean {
    const { count, withinMs } = clipReconnections
    this.#reconnections = [...this.#reconnections.filter(({ at }) => now - at < withinMs), { url, at: now }]
    const isNewClip =
      !this.isClip(url) && this.#reconnections.filter(other => other.url === url).length >= count
    if (isNewClip) this.#clips.add(url)
    return isNewClip
  }

  isClip(url: string) {
    return this.#clips.has(url)
  }
}

/** Server and file extension: "http://host:8080 .ts". */
function kindOf(url: string) {
  const [, server, ending = ''] = /^([^/]*\/\/[^/?#]*)[^?#]*?(\.\w+)?(?:[?#].*)?$/.exec(url) ?? []
  return `${server} ${ending.toLowerCase()}`
}

const quote = 0x22
const backslash = 0x5c
const openObject = 0x7b
const closeObject = 0x7d
const openList = 0x5b
const closeList = 0x5d

/** Cuts the objects out of a JSON list while its bytes arrive; holds no more than one object. */
export class JsonObjectScanner {
  readonly #onObject: (json: string) => void
  /** The beginning of an object whose end hasn't arrived. */
  #begun: Buffer[] = []
  #depth = 0
  #inText = false
  #escaped = false
  /** Outside of objects; blanks and byte order marks don't count. */
  #firstByte = 0
  #lastByte = 0
  /** How much has come since the last object ended: in a list never more than the largest of them. */
  bytesWithoutEnd = 0

  constructor(onObject: (json: string) => void) {
    this.#onObject = onObject
  }

  /** Whether all that has come is a list from its beginning to its end. */
  get isWholeList() {
    return this.#depth === 0 && this.#firstByte === openList && this.#lastByte === closeList
  }

  push(bytes: Uint8Array) {
    const chunk = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    let depth = this.#depth
    let inText = this.#inText
    let escaped = this.#escaped
    let start = 0
    this.bytesWithoutEnd += chunk.length
    for (let i = 0; i < chunk.length; i++) {
      const byte = chunk[i]!
      if (depth === 0 && byte > 0x20 && byte < 0x80) {
        this.#firstByte ||= byte
        this.#lastByte = byte
      }
      if (escaped) escaped = false
      else if (inText) {
        if (byte === quote) inText = false
        else if (byte === backslash) escaped = true
      } else if (byte === quote) {
        // Between objects there are no texts: a stray quote must not take what follows for one.
        inText = depth > 0
      } else if (byte === openObject) {
        if (depth++ === 0) start = i
      } else if (byte === closeObject && depth > 0 && --depth === 0) {
        this.#onObject(this.#begun.length ? this.#joined(chunk, i + 1) : chunk.toString('utf8', start, i + 1))
        start = 0
        this.bytesWithoutEnd = chunk.length - i - 1
      }
    }
    if (depth > 0) this.#begun.push(Buffer.from(chunk.subarray(start)))
    this.#depth = depth
    this.#inText = inText
    this.#escaped = escaped
  }

  #joined(chunk: Buffer, end: number): string {
    const json = Buffer.concat([...this.#begun, chunk.subarray(0, end)]).toString()
    this.#begun = []
    return json
  }
}

import { type TextOfBytes, textOfBytes } from '../platform/textOfBytes'

const quote = 0x22
const backslash = 0x5c
const openObject = 0x7b
const closeObject = 0x7d
const openList = 0x5b
const closeList = 0x5d

const isLetter = (byte: number) => (byte | 0x20) >= 0x61 && (byte | 0x20) <= 0x7a

/**
 * Cuts the objects out of a JSON list while its bytes arrive; holds no more than one object. Some servers send a list as
 * an object whose fields are numbers: `{"0": {…}, "1": {…}}`.
 */
export class JsonObjectScanner {
  readonly #onObject: (json: string) => void
  readonly #textOf: TextOfBytes
  /** The beginning of an object whose end hasn't arrived. */
  #begun: Buffer[] = []
  #depth = 0
  #inText = false
  #escaped = false
  /** Outside of objects; blanks and byte order marks don't count. */
  #firstByte = 0
  #lastByte = 0
  /** Fields with names make an object that is no list. */
  #hasNames = false
  /** How much has come since the last object ended: in a list never more than the largest of them. */
  bytesWithoutEnd = 0

  constructor(onObject: (json: string) => void, textOf = textOfBytes) {
    this.#onObject = onObject
    this.#textOf = textOf
  }

  /** Whether all that has come is a list from its beginning to its end. */
  get isWholeList() {
    const [first, last] = [this.#firstByte, this.#lastByte]
    const isClosed = first === openObject ? last === closeObject : first === openList && last === closeList
    return isClosed && this.#depth === 0 && !this.#hasNames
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
        const isFirst = this.#firstByte === 0
        this.#firstByte ||= byte
        this.#lastByte = byte
        if (isFirst && byte === openObject) continue
        this.#hasNames ||= this.#firstByte === openObject && isLetter(byte)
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
        const json = this.#begun.length ? this.#joined(chunk, i + 1) : this.#textOf(chunk, start, i + 1)
        if (!this.#hasNames) this.#onObject(json)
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
    const json = this.#textOf(Buffer.concat([...this.#begun, chunk.subarray(0, end)]))
    this.#begun = []
    return json
  }
}

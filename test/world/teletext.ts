import { isKeyPicture, packetSize, pictureTime, pidOf, writeTime } from './endless'

const teletextPid = 0x120
const page = 0x888
const charactersInRow = 40

/** Adds a teletext subtitle to the clip for each keyframe, on page 888 as in Spain. */
export function withTeletext(clip: Buffer, text: string): Buffer {
  const packets: Buffer[] = []
  let count = 0
  for (let at = 0; at < clip.length; at += packetSize) {
    const packet = clip.subarray(at, at + packetSize)
    packets.push(isProgramMap(packet) ? withTeletextEntry(packet) : packet)
    if (isKeyPicture(packet)) packets.push(subtitlePacket(text, pictureTime(packet), count++))
  }
  return Buffer.concat(packets)
}

/** ffmpeg always gives the program map table this packet id. */
const isProgramMap = (packet: Buffer) => pidOf(packet) === 0x1000

/**
 * Adds a teletext track to the program map table. Its descriptor contains the language, the type (2 for subtitles), the
 * magazine (8, written as 0) and the page (88).
 */
function withTeletextEntry(packet: Buffer): Buffer {
  const start = 5 + packet[4]!
  const length = packet.readUInt16BE(start + 1) & 0x0fff
  const section = packet.subarray(start, start + 3 + length - 4)
  const descriptor = [0x56, 5, ...Buffer.from('spa'), 2 << 3, page & 0xff]
  const entry = [0x06, 0xe0 | (teletextPid >> 8), teletextPid & 0xff, 0xf0, descriptor.length, ...descriptor]
  const longer = Buffer.from([...section, ...entry])
  longer.writeUInt16BE(0xb000 | (longer.length + 4 - 3), 1)
  const result = Buffer.alloc(packetSize, 0xff)
  packet.copy(result, 0, 0, start)
  longer.copy(result, start)
  result.writeUInt32BE(checksum(longer), start + longer.length)
  return result
}

/** One packet contains the start of the page, a row, and the start of the next page, which ends this one. */
function subtitlePacket(text: string, time: number, count: number): Buffer {
  const header = Buffer.alloc(45, 0xff)
  header.set([0, 0, 1, 0xbd, 0, packetSize - 4 - 6, 0x84, 0x80, 36])
  writeTime(header, 9, time)
  header[9] = (header[9]! & 0x0f) | 0x20
  const row = `\v\v${text}\n\n`.padStart((charactersInRow + text.length) / 2).padEnd(charactersInRow)
  const lines = [pageStart(page), line(20, [...Buffer.from(row)].map(withParity)), pageStart(0x8ff)]
  const units = lines.flatMap((bytes, i) => [0x03, 44, 0xe0 | (7 + i), 0xe4, ...bytes.map(reversed)])
  const packet = [0x47, 0x40 | (teletextPid >> 8), teletextPid & 0xff, 0x10 | (count % 16)]
  return Buffer.from([...packet, ...header, 0x10, ...units])
}

/** The first line of a page: erases the previous page and marks this one as subtitles without a headline. */
function pageStart(number: number) {
  const control = [number & 0x0f, (number >> 4) & 0x0f, 0, 8, 0, 8, 1, 1]
  return line(0, [...control.map(hamming), ...Array<number>(32).fill(withParity(0x20))])
}

/**
 * Creates a line of a teletext page: its address, then `bytes`. The address contains the line's number and the
 * magazine, which is always 8 and written as 0.
 */
const line = (number: number, bytes: number[]) => [hamming((number & 1) << 3), hamming(number >> 1), ...bytes]

const hammingCodes = [21, 2, 73, 94, 100, 115, 56, 47, 208, 199, 140, 155, 161, 182, 253, 234]
const hamming = (nibble: number) => hammingCodes[nibble]!

const bitsOf = (byte: number) => byte.toString(2).padStart(8, '0')
const reversed = (byte: number) => Number.parseInt([...bitsOf(byte)].reverse().join(''), 2)
const withParity = (character: number) =>
  bitsOf(character).replaceAll('0', '').length % 2 ? character : character | 0x80

/** CRC-32 as used in the tables of a transport stream. */
function checksum(bytes: Buffer): number {
  let crc = 0xffffffff
  for (const byte of bytes) {
    crc ^= byte << 24
    for (let bit = 0; bit < 8; bit++) crc = crc & 0x80000000 ? (crc << 1) ^ 0x04c11db7 : crc << 1
  }
  return crc >>> 0
}

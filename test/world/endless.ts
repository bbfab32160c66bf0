import { clipSeconds } from './clips'

export const packetSize = 188
const ticksPerSecond = 90_000
const clipTicks = clipSeconds * ticksPerSecond
const wrap = 2 ** 33

/**
 * An MPEG-TS clip that repeats endlessly. Timestamps and packet numbers continue from one round to the next, so that a
 * player sees one seamless stream.
 */
export class EndlessClip {
  /** The clip, cut before each keyframe. */
  private readonly parts: Buffer[]
  private readonly packetsPerRound = new Map<number, number>()
  readonly partSeconds: number

  constructor(clip: Buffer) {
    const packets = packetsOf(clip)
    for (const packet of packets) {
      if (hasPayload(packet))
        this.packetsPerRound.set(pidOf(packet), (this.packetsPerRound.get(pidOf(packet)) ?? 0) + 1)
    }
    const starts = partStarts(packets)
    this.parts = starts.map((start, i) => Buffer.concat(packets.slice(start, starts[i + 1])))
    this.partSeconds = clipSeconds / this.parts.length
  }

  /** Part `n` of the stream, counted from its beginning. */
  part(n: number): Buffer {
    const round = Math.floor(n / this.parts.length)
    const part = Buffer.from(this.parts[n % this.parts.length]!)
    for (let at = 0; at < part.length; at += packetSize) {
      const packet = part.subarray(at, at + packetSize)
      setNumber(packet, numberOf(packet) + round * (this.packetsPerRound.get(pidOf(packet)) ?? 0))
      shiftTimes(packet, round * clipTicks)
    }
    return part
  }
}

function packetsOf(clip: Buffer): Buffer[] {
  return Array.from({ length: clip.length / packetSize }, (_, i) =>
    clip.subarray(i * packetSize, (i + 1) * packetSize),
  )
}

/** Finds the first packet of each part: the tables that precede a keyframe, so that a player can start there. */
function partStarts(packets: Buffer[]): number[] {
  const starts: number[] = []
  packets.forEach((packet, i) => {
    if (!isKeyPicture(packet)) return
    let start = i
    while (start > 0 && isTable(packets[start - 1]!)) start--
    starts.push(starts.length ? start : 0)
  })
  return starts
}

export const pidOf = (packet: Buffer) => packet.readUInt16BE(1) & 0x1fff
const numberOf = (packet: Buffer) => packet[3]! & 0x0f
const hasPayload = (packet: Buffer) => (packet[3]! & 0x10) !== 0
const startsUnit = (packet: Buffer) => (packet[1]! & 0x40) !== 0
const adaptationLength = (packet: Buffer) => ((packet[3]! & 0x20) !== 0 ? packet[4]! : -1)
const payloadStart = (packet: Buffer) => 5 + adaptationLength(packet)

function setNumber(packet: Buffer, number: number) {
  packet[3] = (packet[3]! & 0xf0) | (((number % 16) + 16) % 16)
}

/** Position of the header of a video or audio unit in this packet, or -1 if there is none. Tables have none. */
function elementaryStart(packet: Buffer): number {
  const start = payloadStart(packet)
  return startsUnit(packet) && hasPayload(packet) && packet.readUIntBE(start, 3) === 1 ? start : -1
}

const isTable = (packet: Buffer) => startsUnit(packet) && elementaryStart(packet) < 0

export function isKeyPicture(packet: Buffer): boolean {
  const start = elementaryStart(packet)
  const isPicture = start >= 0 && (packet[start + 3]! & 0xf0) === 0xe0
  return isPicture && adaptationLength(packet) > 0 && (packet[5]! & 0x40) !== 0
}

export const pictureTime = (packet: Buffer) => readTime(packet, elementaryStart(packet) + 9)

function shiftTimes(packet: Buffer, ticks: number) {
  if (adaptationLength(packet) >= 7 && packet[5]! & 0x10) {
    const clock = (packet.readUInt32BE(6) * 2 + (packet[10]! >> 7) + ticks) % wrap
    packet.writeUInt32BE(Math.floor(clock / 2), 6)
    packet[10] = (packet[10]! & 0x7f) | ((clock % 2) << 7)
  }
  const start = elementaryStart(packet)
  if (start < 0) return
  const present = packet[start + 7]! >> 6
  if (present & 2) writeTime(packet, start + 9, readTime(packet, start + 9) + ticks)
  if (present === 3) writeTime(packet, start + 14, readTime(packet, start + 14) + ticks)
}

/** Reads a timestamp: 33 bits in five bytes, with marker bits after the third, the eighteenth and the last. */
function readTime(packet: Buffer, at: number): number {
  const high = (packet[at]! >> 1) & 0x07
  return high * 2 ** 30 + (packet.readUInt16BE(at + 1) >> 1) * 2 ** 15 + (packet.readUInt16BE(at + 3) >> 1)
}

export function writeTime(packet: Buffer, at: number, time: number) {
  const ticks = time % wrap
  packet[at] = (packet[at]! & 0xf1) | (Math.floor(ticks / 2 ** 30) << 1)
  packet.writeUInt16BE(((Math.floor(ticks / 2 ** 15) & 0x7fff) << 1) | 1, at + 1)
  packet.writeUInt16BE(((ticks & 0x7fff) << 1) | 1, at + 3)
}

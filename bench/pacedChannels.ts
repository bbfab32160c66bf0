import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { made } from '../test/world/made'

const clipSeconds = 40
const packetSize = 188
const colours = { red: 'u=100:v=210', blue: 'u=210:v=100' }

export type Colour = keyof typeof colours

const sizes = { '1080p': ['1920x1080', 6], '4K': ['3840x2160', 30] } as const

export type PictureSize = keyof typeof sizes

/** A channel with one keyframe per second, in a single colour so that each picture identifies its channel. */
async function clip(colour: Colour, picturesPerSecond: number, pictureSize: PictureSize) {
  const [size, megabits] = sizes[pictureSize]
  // Adds a pattern and noise, because plain colours would be much easier to decode than films.
  const source = `testsrc2=size=${size}:rate=${picturesPerSecond},noise=alls=8:allf=t`
  const pictures = `${source},lutyuv=${colours[colour]},format=yuv420p`
  const path = await made('channel.ts', {}, [
    ...['-f', 'lavfi', '-i', pictures, '-f', 'lavfi', '-i', 'sine=frequency=440:sample_rate=48000'],
    ...['-t', `${clipSeconds}`, '-c:v', 'libx264', '-preset', 'ultrafast', '-g', `${picturesPerSecond}`],
    ...[
      '-b:v',
      `${megabits}M`,
      '-maxrate',
      `${megabits + 1}M`,
      '-bufsize',
      `${megabits}M`,
      '-c:a',
      'aac',
      '-b:a',
      '128k',
      'channel.ts',
    ],
  ])
  return readFile(path)
}

/** Starts a server that sends channels as providers do: `secondsAhead` seconds immediately, the rest in real time. */
export async function startPacedChannels(picturesPerSecond: number, size: PictureSize = '1080p') {
  const clips = {
    red: await clip('red', picturesPerSecond, size),
    blue: await clip('blue', picturesPerSecond, size),
  }
  const server = createServer((request, response) => {
    const [, colour, ahead, turn] = request.url!.split(/[/.]/)
    const bytes = clips[colour as Colour]
    const offset = (seconds: number) =>
      Math.floor((seconds * bytes.length) / clipSeconds / packetSize) * packetSize
    // Starts at a different point between two keyframes each time, as for real viewers.
    const beginning = 2 + ((Number(turn) * 0.37) % 1)
    const startedAt = performance.now()
    let sent = offset(beginning)
    const send = () => {
      const due = offset(beginning + Number(ahead) + (performance.now() - startedAt) / 1000)
      if (due > sent) response.write(bytes.subarray(sent, due))
      sent = Math.max(sent, due)
      if (sent >= bytes.length) response.end()
    }
    response.writeHead(200, { 'content-type': 'video/mp2t' })
    send()
    const timer = setInterval(send, 10)
    response.once('close', () => clearInterval(timer))
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  return {
    address: (colour: Colour, secondsAhead: number, turn = 0) =>
      `http://127.0.0.1:${port}/${colour}/${secondsAhead}/${turn}.ts`,
    close() {
      server.closeAllConnections()
      server.close()
    },
  }
}

import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'

const run = promisify(execFile)
const root = fileURLToPath(new URL('../..', import.meta.url))
const cacheFolder = join(root, 'node_modules/.cache/world')
const font = join(root, 'node_modules/inter-ui/display/InterDisplay-Bold.woff2')
const lettering = `fontfile=${font}:fontcolor=white:shadowx=2:shadowy=2`

export const artFolder = fileURLToPath(new URL('art/', import.meta.url))

/** What a clip shows: a still picture with a moving logo, a name and the seconds since its start. */
export interface Scene {
  name: string
  /** Files below the art folder. */
  picture: string
  logo?: string
  /** Pitch of the quiet tone in Hz, so that channels sound different. */
  tone: number
}

/** 240 pictures and 450 blocks of sound last exactly as long, so the clip repeats without a seam. */
export const clipSeconds = 9.6
const picturesPerKeyPicture = 24

const making = new Map<string, Promise<string>>()

/** The scene as MPEG-TS that can be repeated for ever. Made at the first request, kept for later runs. */
export function sceneClip(scene: Scene): Promise<string> {
  const stills = [scene.picture, scene.logo].filter(file => file !== undefined)
  const graph = [
    '[0]scale=1280:720:force_original_aspect_ratio=increase,crop=1280:720,format=yuv420p,loop=-1:1,setpts=N/25/TB[picture]',
    ...(scene.logo
      ? [
          '[1]format=yuva420p,loop=-1:1,setpts=N/25/TB[logo]',
          `[picture][logo]overlay=x='60+(W-w-120)*(0.5-0.5*cos(2*PI*t/${clipSeconds}))':y=H-h-130:format=yuv420[picture]`,
        ]
      : []),
    `[picture]drawtext=${lettering}:textfile=name.txt:fontsize=40:x=60:y=H-90,` +
      `drawtext=${lettering}:text='%{eif\\:t\\:d\\:2}':fontsize=56:x=W-tw-60:y=50[picture]`,
  ]
  return made('scene.ts', { 'name.txt': scene.name }, [
    ...stills.flatMap(file => ['-i', join(artFolder, file)]),
    ...['-f', 'lavfi', '-i', `sine=frequency=${scene.tone}:sample_rate=48000,volume=0.1`],
    ...['-filter_complex', graph.join(';'), '-map', '[picture]', '-map', `${stills.length}:a`],
    ...['-t', String(clipSeconds), '-c:v', 'libx264', '-preset', 'ultrafast', '-crf', '28', '-bf', '0'],
    ...[
      '-g',
      String(picturesPerKeyPicture),
      '-keyint_min',
      String(picturesPerKeyPicture),
      '-sc_threshold',
      '0',
    ],
    ...[
      '-c:a',
      'aac',
      '-b:a',
      '96k',
      '-f',
      'mpegts',
      '-mpegts_flags',
      'pat_pmt_at_frames',
      '-pes_payload_size',
      '0',
      'scene.ts',
    ],
  ])
}

/**
 * The file `result` that ffmpeg makes from these arguments and text files, all in a folder of their own.
 * It is named after everything that went in, so a change in the recipe makes a new one.
 */
async function made(result: string, texts: Record<string, string>, recipe: string[]): Promise<string> {
  const hash = createHash('sha256').update(JSON.stringify([texts, recipe]))
  for (const part of recipe) if (part.startsWith(root)) hash.update(await readFile(part))
  const path = join(cacheFolder, `${hash.digest('hex').slice(0, 24)}-${result}`)
  if (existsSync(path)) return path
  if (!making.has(path)) {
    making.set(
      path,
      make(path, result, texts, recipe).finally(() => making.delete(path)),
    )
  }
  return making.get(path)!
}

/** Another process may be making the same file: each works in its own folder, and the result appears whole. */
async function make(path: string, result: string, texts: Record<string, string>, recipe: string[]) {
  const scratch = `${path}.${process.pid}`
  await mkdir(scratch, { recursive: true })
  try {
    for (const [name, text] of Object.entries(texts)) await writeFile(join(scratch, name), text)
    await run('ffmpeg', ['-v', 'error', '-nostdin', ...recipe], { cwd: scratch })
    await rename(join(scratch, result), path)
    return path
  } finally {
    await rm(scratch, { recursive: true, force: true })
  }
}

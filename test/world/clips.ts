import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { artFolder, made, root } from './made'

/**
 * Contents of a clip: a still picture with the seconds since the clip's start, and either a moving logo or the name.
 */
export interface Scene {
  name: string
  /** Files below the art folder. */
  picture: string
  logo?: string
  /** Pitch of the quiet tone in Hz, so that channels and languages sound different. */
  tone: number
  /** Height of the picture in lines. */
  height: number
  variant?: ClipVariant
}

/** Ways to encode the same clip, with their ffmpeg options. */
const variants = {
  hevc: ['-c:v', 'libx265'],
  /** The same tracks with other ids. */
  otherTracks: ['-mpegts_start_pid', '512'],
  interlaced: ['-flags', '+ildct+ilme'],
  /** AAC audio in LATM packets: the channel's tables don't describe it fully, so players must probe the stream. */
  latm: ['-mpegts_flags', 'pat_pmt_at_frames+latm'],
}

export type ClipVariant = keyof typeof variants

/** Picture height for a name such as "Cine 4K". At most 1080 lines, because creating a larger clip takes too long. */
export function heightOf(name: string): number {
  if (/4K|UHD|FHD|1080/.test(name)) return 1080
  return /\bSD\b/.test(name) ? 576 : 720
}

/** 240 video frames and 450 audio frames both last exactly this long, so that a clip repeats seamlessly. */
export const clipSeconds = 9.6
const clipPictures = 240
/** The encoder begins with one audio frame of silence, so the tone is one frame shorter than the clip. */
const toneSeconds = clipSeconds - 1024 / 48_000

const font = join(root, 'node_modules/inter-ui/display/InterDisplay-Bold.woff2')
const lettering = `fontfile=${font}:fontcolor=white:shadowx=2:shadowy=2`

/**
 * Creates an MPEG-TS clip with two audio tracks, labelled Spanish and English. Players can start at each of its
 * `entries` keyframes.
 */
export function sceneClip(scene: Scene, entries = 10): Promise<string> {
  const { name, picture, logo, tone, height, variant } = scene
  const distance = String(clipPictures / entries)
  const size = '1280:720:force_original_aspect_ratio'
  const graph = [
    // A poster is shown in front of its own blurred enlargement; a backdrop covers the enlargement completely.
    '[0]split[back][front]',
    `[back]scale=${size}=increase,crop=1280:720,boxblur=24[back]`,
    `[front]scale=${size}=decrease[front]`,
    '[back][front]overlay=(W-w)/2:(H-h)/2,format=yuv420p,loop=-1:1,setpts=N/25/TB[picture]',
    ...(logo
      ? [
          '[3]format=yuva420p,loop=-1:1,setpts=N/25/TB[logo]',
          `[picture][logo]overlay=x='60+(W-w-120)*(0.5-0.5*cos(2*PI*t/${clipSeconds}))':y=(H-h)*0.6:format=yuv420[picture]`,
        ]
      : [`[picture]drawtext=${lettering}:textfile=name.txt:fontsize=40:x=(W-tw)/2:y=H*0.6[picture]`]),
    // Shows the seconds at the top centre, because players cover the corners with their controls.
    `[picture]drawtext=${lettering}:text='%{eif\\:t\\:d\\:2}':fontsize=44:x=(W-tw)/2:y=40,scale=-2:${height},fps=25[picture]`,
  ]
  const sound = (pitch: number) => {
    const source = `sine=frequency=${pitch}:sample_rate=48000:duration=${toneSeconds},volume=0.1`
    return ['-f', 'lavfi', '-i', source]
  }
  return made('scene.ts', { 'name.txt': name }, [
    ...['-i', join(artFolder, picture), ...sound(tone), ...sound(tone * 1.5)],
    ...(logo ? ['-i', join(artFolder, logo)] : []),
    ...['-filter_complex', graph.join(';'), '-map', '[picture]', '-map', '1:a', '-map', '2:a'],
    ...['-metadata:s:a:0', 'language=spa', '-metadata:s:a:1', 'language=eng'],
    ...['-t', String(clipSeconds), '-c:v', 'libx264'],
    ...['-preset', 'superfast', '-crf', '28', '-bf', '0'],
    ...['-g', distance, '-keyint_min', distance, '-sc_threshold', '0'],
    ...['-c:a', 'aac', '-b:a', '64k', '-f', 'mpegts'],
    // One audio frame per packet, and the tables before each keyframe, because `EndlessClip` cuts the clip there.
    ...['-pes_payload_size', '0', '-mpegts_flags', 'pat_pmt_at_frames'],
    ...(variant ? variants[variant] : []),
    'scene.ts',
  ])
}

/** Repeats a scene for about `minutes`, with subtitles in both languages that show the time. */
export async function filmFile(
  scene: Scene,
  minutes: number,
  extension: 'mp4' | 'mkv',
  { hasIndexAtEnd = false, isTurned = false } = {},
): Promise<string> {
  // Few keyframes keep the file small.
  const clip = await sceneClip(scene, 3)
  const rounds = Math.ceil((minutes * 60) / clipSeconds)
  const seconds = rounds * clipSeconds
  const result = `film.${extension}`
  const texts = {
    'rounds.txt': `ffconcat version 1.0\n${`file '${clip}'\nduration ${clipSeconds}\n`.repeat(rounds)}`,
    'es.srt': subtitles(seconds, time => `[${time}] ¿Oyes eso? Viene del faro.`),
    'en.srt': subtitles(seconds, time => `[${time}] Do you hear that? It comes from the lighthouse.`),
  }
  // Since version 6 of ffmpeg, the rotation is an option of the input instead of metadata of the output.
  const isNew =
    isTurned && Number(/version (\d+)/.exec(execFileSync('ffmpeg', ['-version']).toString())?.[1]) >= 6
  return made(result, texts, [
    ...(isNew ? ['-display_rotation', '90'] : []),
    ...['-f', 'concat', '-safe', '0', '-i', 'rounds.txt', '-i', 'es.srt', '-i', 'en.srt'],
    ...['-map', '0:v', '-map', '0:a', '-map', '1', '-map', '2'],
    ...[
      '-c',
      'copy',
      '-c:s',
      extension === 'mp4' ? 'mov_text' : 'subrip',
      '-metadata',
      `title=${scene.name}`,
    ],
    ...['-metadata:s:a:0', 'language=spa', '-metadata:s:a:1', 'language=eng'],
    ...['-metadata:s:s:0', 'language=spa', '-metadata:s:s:1', 'language=eng'],
    ...(extension === 'mp4' && !hasIndexAtEnd ? ['-movflags', '+faststart'] : []),
    ...(isTurned && !isNew ? ['-metadata:s:v:0', 'rotate=90'] : []),
    result,
  ])
}

const subtitleSeconds = 4

function subtitles(seconds: number, line: (time: string) => string): string {
  const clock = (at: number) => new Date(at * 1000).toISOString().slice(11, 19)
  return Array.from({ length: Math.floor(seconds / subtitleSeconds) }, (_, i) => {
    const start = clock(i * subtitleSeconds)
    return `${i + 1}\n${start},000 --> ${clock((i + 1) * subtitleSeconds)},000\n${line(start)}\n`
  }).join('\n')
}

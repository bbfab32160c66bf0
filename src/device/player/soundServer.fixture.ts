/*
 * Runs a private PulseAudio server in a temporary folder and measures what programs play on it.
 * Its socket address is also stubbed into the test's own environment, so that players started
 * later connect here. Call it inside a test, because its cleanup is tied to the end of that test.
 */
import { type ChildProcess, execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { onTestFinished, vi } from 'vitest'
import { patience } from './mpv.fixture'

const run = promisify(execFile)

/** A sound server with two silent speakers, used by the media engines of this test. */
export async function startSoundServer() {
  const folder = mkdtempSync(join(tmpdir(), 'sound-'))
  const address = `unix:${join(folder, 'native')}`
  const env = {
    ...process.env,
    HOME: folder,
    XDG_RUNTIME_DIR: folder,
    PULSE_SERVER: address,
    LC_ALL: 'C.UTF-8',
  }
  const modules = [
    `module-native-protocol-unix socket=${join(folder, 'native')} auth-anonymous=1`,
    'module-null-sink sink_name=box channels=2',
  ]
  let server: ChildProcess
  const start = async () => {
    const options = ['-n', '--use-pid-file=no', '--exit-idle-time=-1', '--disable-shm=yes']
    server = spawn('pulseaudio', [...options, ...modules.flatMap(module => ['-L', module])], {
      env: { ...env, PULSE_SERVER: '' },
      stdio: 'ignore',
    })
    // The command fails until the server accepts connections, so `start` resolves only once it is
    // usable.
    await vi.waitFor(() => run('pactl', ['info'], { env }), patience)
  }
  const stop = async () => {
    server.kill()
    // Waits for the real end, so that a restart doesn't meet the old process on the same socket.
    await once(server, 'exit')
  }
  await start()
  vi.stubEnv('PULSE_SERVER', address)
  onTestFinished(async () => {
    vi.unstubAllEnvs()
    await stop()
    rmSync(folder, { recursive: true })
  })

  return {
    start,
    stop,
    /** The current level, in decibels relative to the loudest possible sound. */
    async level(): Promise<number> {
      const recorder = spawn('parec', ['-d', 'box.monitor', '--format=float32le', '--latency-msec=20'], {
        env,
      })
      const pieces: Buffer[] = []
      for await (const piece of recorder.stdout) if (pieces.push(piece) > 20) break
      recorder.kill()
      const bytes = Buffer.concat(pieces)
      // Copies the bytes, because a Buffer may start at an offset that isn't a multiple of four.
      // The shift drops an incomplete last sample: 4098 bytes give 1024.
      const samples = new Float32Array(Uint8Array.from(bytes).buffer, 0, bytes.length >> 2)
      const power = samples.reduce((sum, sample) => sum + sample ** 2, 0) / samples.length
      // The small addend keeps silence finite, at -120. A full-scale sine has a power of 0.5,
      // which gives about -3.
      return 10 * Math.log10(power + 1e-12)
    },
    /** The titles listed by the desktop's volume control. */
    async playing(): Promise<string[]> {
      const { stdout } = await run('pactl', ['list', 'sink-inputs'], { env })
      return [...stdout.matchAll(/media\.name = "(.*)"/g)].map(([, name = '']) => name)
    },
  }
}

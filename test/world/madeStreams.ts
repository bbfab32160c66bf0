import { startWorld } from '.'

/**
 * Creates streams of the ordinary provider, such as `live/1001.ts`, before a test plays them: on a busy machine, ffmpeg
 * can take longer than the player waits for a stream.
 */
export async function madeStreams(...files: string[]) {
  // In a separate world, so that these requests don't appear among the test's own.
  const world = await startWorld()
  const { server, user, password } = world.account
  for (const file of files) {
    const answer = await fetch(`${server}/${file.replace('/', `/${user}/${password}/`)}`)
    await answer.body?.cancel()
    if (answer.status !== 200) throw new Error(`No stream ${file}: ${answer.status}`)
  }
  await world.close()
}

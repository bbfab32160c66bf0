import { startWorld } from '.'

/**
 * Makes streams of the ordinary provider, such as `live/1001.ts`, before a test plays them: ffmpeg takes longer than
 * any viewer waits when the machine is busy.
 */
export async function madeStreams(...files: string[]) {
  // In a world of its own, so that nothing shows in the requests of the test's.
  const world = await startWorld()
  const { server, user, password } = world.account
  for (const file of files) {
    const answer = await fetch(`${server}/${file.replace('/', `/${user}/${password}/`)}`)
    await answer.body?.cancel()
    if (answer.status !== 200) throw new Error(`No stream ${file}: ${answer.status}`)
  }
  await world.close()
}

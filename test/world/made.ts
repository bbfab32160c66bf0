import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir, userInfo } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'

const run = promisify(execFile)
/** The project's folder. Also found when this file is part of a bundle in `dist`. */
export const root = fileURLToPath(import.meta.url).replace(/^(.*)\/(?:dist|test)\/.*$/, '$1')
/** Shared by all copies of the project on this machine. */
const cacheFolder = process.env.TELVANE_STREAMS ?? join(tmpdir(), `telvane-streams-${userInfo().uid}`)
const making = new Map<string, Promise<string>>()

/**
 * Returns the path of the file `result`, which ffmpeg creates from the arguments in `recipe` and these text files. The
 * file is cached under a hash of all inputs, so that a change to the recipe or a picture creates a new one.
 */
export async function made(result: string, texts: Record<string, string>, recipe: string[]): Promise<string> {
  const hash = createHash('sha256').update(JSON.stringify([texts, recipe]).replaceAll(root, ''))
  for (const part of recipe) if (part.startsWith(artFolder)) hash.update(await readFile(part))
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

export const artFolder = join(root, 'test/world/art')

/**
 * Creates the file in a temporary folder and then moves the complete result, because another process may be creating
 * the same file.
 */
async function make(path: string, result: string, texts: Record<string, string>, recipe: string[]) {
  const scratch = `${path}.${process.pid}`
  await mkdir(scratch, { recursive: true, mode: 0o700 })
  try {
    for (const [name, text] of Object.entries(texts)) await writeFile(join(scratch, name), text)
    await run('ffmpeg', ['-v', 'error', '-nostdin', ...recipe], { cwd: scratch })
    await rename(join(scratch, result), path)
    return path
  } finally {
    await rm(scratch, { recursive: true, force: true })
  }
}
